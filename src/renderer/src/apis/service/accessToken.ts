/** In a browser without the host there is no protected storage: the token lasts until the page closes. */
let kept = '';

/** The signed-in user's credential, empty when there is none. It belongs in no store, log line or other place. */
export const accessToken = {
  async read(): Promise<string> {
    return window.accessTokenBridge ? window.accessTokenBridge.read() : kept;
  },
  async write(token: string): Promise<void> {
    if (window.accessTokenBridge) await window.accessTokenBridge.write(token);
    else kept = token;
  },
};
