interface MadeUpPictures {
  /** What the camera and the screen show. */
  colour: string;
  tracks: MediaStreamTrack[];
  /** How long the person who is asked takes, in ms. */
  patience: number;
}

declare global {
  interface Window {
    madeUpPictures: MadeUpPictures;
  }
}

/** In place of a camera and of the screen: one colour, the left quarter white. Runs in the page before its scripts. */
export function makeUpPictures(): void {
  const made: MadeUpPictures = { colour: '#ff0000', tracks: [], patience: 0 };
  window.madeUpPictures = made;
  const capture = async () => {
    await new Promise((resolve) => {
      setTimeout(resolve, made.patience);
    });
    const canvas = Object.assign(document.createElement('canvas'), { width: 64, height: 40 });
    const context = canvas.getContext('2d')!;
    const [track] = canvas.captureStream(30).getVideoTracks();
    const draw = setInterval(() => {
      if (track.readyState !== 'live') return clearInterval(draw);
      context.fillStyle = made.colour;
      context.fillRect(0, 0, 64, 40);
      context.fillStyle = 'white';
      context.fillRect(0, 0, 16, 40);
    }, 20);
    made.tracks.push(track);
    return new MediaStream([track]);
  };
  const { mediaDevices } = navigator;
  mediaDevices.getDisplayMedia = capture;
  mediaDevices.getUserMedia = capture;
  mediaDevices.enumerateDevices = async () => [
    { kind: 'videoinput', label: '', deviceId: '', groupId: '' } as MediaDeviceInfo,
  ];
}
