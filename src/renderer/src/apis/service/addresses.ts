/** Where the maker's online service is: settings of a deployment that stand in the page. Empty without one. */
const setting = (name: string) => () =>
  document.querySelector<HTMLMetaElement>(`meta[name="${name}"]`)?.content.replace(/\/$/, '') ?? '';

/** Whether it leads to where that service is. */
export const isAt = (service: string, address: string): boolean =>
  URL.canParse(service) && URL.canParse(address) && new URL(service).origin === new URL(address).origin;

export const userApiAddress = setting('user-api');
export const loginSocketAddress = setting('login-socket');
export const loginScriptAddress = setting('login-script');
/** What firmware there is: a service of its own. */
export const getZentioBaseUrl = setting('device-service');
