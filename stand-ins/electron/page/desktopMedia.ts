/** Electron opens a screen as if it were a camera. In a browser the user is asked to share one. */
export function offerDesktopMedia(): void {
  const { mediaDevices } = navigator;
  if (!mediaDevices) return;
  const getUserMedia = mediaDevices.getUserMedia.bind(mediaDevices);
  mediaDevices.getUserMedia = (constraints) => (JSON.stringify(constraints).includes('"chromeMediaSource":"desktop"')
    ? mediaDevices.getDisplayMedia({ video: { displaySurface: 'monitor' }, audio: true })
    : getUserMedia(constraints));
}
