/** Whether the page is shown on a Windows desktop; false where the platform does not say. */
export function isWindowsPlatform(): boolean {
  const { platform = '', userAgent = '' } = globalThis.navigator ?? {};
  return /win/i.test(platform) || /windows/i.test(userAgent);
}
