/*
 * Lets the page use the stored custom keys through a worker, which is started with the first
 * message. Followings and acts draw their numbers from one counter, and by that number an incoming
 * message finds its taker or its waiting promise. A following may be told many times until it is
 * left; an act is answered once.
 */
import type { Acts, Asked, Told } from './keeper';
import type { CustomKeyItem } from './types';

type Take = (items: readonly CustomKeyItem[]) => void;

const takers = new Map<number, Take>();
const pending = new Map<number, (told: { answer?: unknown; failure?: string }) => void>();
let asked = 0;
let keeper: Worker | undefined;

function hear({ data }: MessageEvent<Told>) {
  // A list that was on its way when its following was left finds no taker and is dropped.
  if ('following' in data) return takers.get(data.following)?.(data.items);
  pending.get(data.id)?.(data);
  pending.delete(data.id);
}

function send(message: Asked) {
  if (!keeper) {
    keeper = new Worker(new URL('./customKeys.worker.ts', import.meta.url), { type: 'module' });
    keeper.addEventListener('message', hear);
    keeper.addEventListener('error', ({ message: reason }) => console.error('[customKey]', reason));
  }
  keeper.postMessage(message);
}

/** Hands over a product's list as it changes. Returns what ends it. */
export function followCustomKeys(productId: number, take: Take): () => void {
  const following = asked++;
  // Registered before the request goes out, so that the first list has somewhere to go.
  takers.set(following, take);
  send({ following, productId });
  return () => {
    takers.delete(following);
    send({ leave: following });
  };
}

const ask = <Act extends keyof Acts>(act: Act) => (...given: Parameters<Acts[Act]>) =>
  new Promise<Awaited<ReturnType<Acts[Act]>>>((resolve, reject) => {
    const id = asked++;
    pending.set(id, ({ answer, failure }) => {
      // An act that returns nothing has no answer either, so the failure alone decides.
      if (failure === undefined) resolve(answer as Awaited<ReturnType<Acts[Act]>>);
      else reject(new Error(failure));
    });
    send({ id, act, with: given });
  });

/** Nothing when every slot is taken. */
export const createCustomKey = ask('createCustomKey');
export const updateCustomKey = ask('updateCustomKey');
export const deleteCustomKey = ask('deleteCustomKey');
