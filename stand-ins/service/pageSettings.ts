import type { OnlineService } from '.';

const SIGN_IN_FRAME = 'assets/signInFrame.html';

type Place = Pick<OnlineService, 'port' | 'path' | 'devicePath'>;

/**
 * Tells a page where this run's service is, and lets its content policy know, as a deployment does at the build. The
 * service answers to a name beside that of the page (`host`): otherwise the browser would send it no cookies.
 */
export function withService(html: string, file: string, host: string, { port, path, devicePath }: Place): string {
  const [hostname = ''] = host.split(':');
  const place = `${/^[\d.]+$/.test(hostname) ? hostname : `service.${hostname}`}:${port}`;
  const [http, socket] = [`http://${place}`, `ws://${place}`];
  const allow = (page: string, kind: string, sources: string) =>
    page.replace(new RegExp(`\\b${kind}-src( 'none')?`), `${kind}-src ${sources}`);
  if (file === SIGN_IN_FRAME) return allow(allow(html, 'script', http), 'frame', http);
  const settings = {
    'user-api': http + path,
    'login-socket': socket + path,
    'login-script': `${http}${path}/wxLogin.js`,
    ...(devicePath && { 'device-service': http + path + devicePath }),
  };
  const tags = Object.entries(settings).map(([name, content]) => `<meta name="${name}" content="${content}">`).join('');
  return allow(allow(html, 'connect', `${http} ${socket}`), 'img', http).replace('</head>', `${tags}</head>`);
}
