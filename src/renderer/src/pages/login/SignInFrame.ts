import { loginScriptAddress } from '@/apis/service';

interface DrawOptions {
  self_redirect: boolean;
  appid: string;
  scope: string;
  redirect_uri: string;
  state: string;
  color_scheme: 'dark' | 'light';
}

export type LoadAnswer = 'ready' | 'undefined' | 'failed' | 'late';

const ANSWER_WITHIN = 12_000;

/** Scripts lie in one folder with the frame's page; the page's own address may hold a secret. */
const besideScripts: string = import.meta.url;

/**
 * The login script in a frame without rights: it draws the code and reaches nothing of the program. What it answers is
 * believed only as far as a code that does not show would go.
 */
export class SignInFrame {
  private readonly element = document.createElement('iframe');
  private readonly port: Promise<MessagePort>;
  private readonly waiting = new Map<number, (answer: unknown) => void>();
  private lastId = 0;

  constructor(container: HTMLElement, title: string) {
    this.element.title = title;
    this.element.setAttribute('sandbox', 'allow-scripts');
    this.element.src = new URL(`signInFrame.html?${encodeURIComponent(loginScriptAddress())}`, besideScripts).href;
    this.port = new Promise((resolve) => {
      this.element.onload = () => resolve(this.connect());
    });
    container.append(this.element);
  }

  async loadWeChatSDK(): Promise<LoadAnswer> {
    const address = loginScriptAddress();
    return address ? await this.ask<LoadAnswer>('load', { address }) ?? 'late' : 'failed';
  }

  draw = (options: DrawOptions) => this.ask<'drawn' | 'undefined' | { error: string }>('draw', { options });
  /** Whether the code's own page has come, however late, while the code counts. */
  loaded = async (within: number) => await this.ask('loaded', {}, within) === true;
  /** Whether the code shows. */
  look = async () => await this.ask('look') === 'shown';
  showExpired = () => void this.ask('expire');
  remove = () => this.element.remove();

  private connect(): MessagePort {
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = ({ data }: MessageEvent<{ id: number; answer: unknown }>) => {
      this.waiting.get(data?.id)?.(data.answer);
      this.waiting.delete(data?.id);
    };
    // A frame without rights has no origin to name.
    this.element.contentWindow?.postMessage('begin', '*', [port2]);
    return port1;
  }

  /** Nothing when no answer comes. */
  private ask<T>(act: string, details: object = {}, within = ANSWER_WITHIN): Promise<T | undefined> {
    const id = ++this.lastId;
    return new Promise((resolve) => {
      this.waiting.set(id, resolve as (answer: unknown) => void);
      setTimeout(() => resolve(undefined), within);
      void this.port.then((port) => port.postMessage({ id, act, ...details }));
    });
  }
}
