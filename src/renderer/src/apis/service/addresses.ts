/** Where the maker's online service is: settings of a deployment that stand in the page. Empty without one. */
const setting = (name: string) => () =>
  document.querySelector<HTMLMetaElement>(`meta[name="${name}"]`)?.content.replace(/\/$/, '') ?? '';

export const userApiAddress = setting('user-api');
export const loginSocketAddress = setting('login-socket');
export const loginScriptAddress = setting('login-script');
/** What firmware there is: a service of its own. */
export const getZentioBaseUrl = setting('device-service');
