interface MadeUpSound {
  /** When each beat was heard, in the page's time; it grows. */
  beats: number[];
  streams: MediaStream[];
}

declare global {
  interface Window {
    madeUpSound: MadeUpSound;
  }
}

/**
 * In place of the screen's own sound: a burst of noise twice a second, which is 120 beats a minute. Runs in the page
 * before its scripts; analyser, worker and all the rest are the program's own.
 */
export function makeUpSound(): void {
  const heard: MadeUpSound = { beats: [], streams: [] };
  window.madeUpSound = heard;
  const BEAT = 0.5;
  const BURST = 0.064;
  navigator.mediaDevices.getDisplayMedia = async () => {
    const context = new AudioContext();
    const buffer = context.createBuffer(1, BEAT * context.sampleRate, context.sampleRate);
    const samples = buffer.getChannelData(0);
    for (let at = 0; at < BURST * context.sampleRate; at++) samples[at] = Math.random() - 0.5;
    const exit = context.createMediaStreamDestination();
    const play = () => {
      const burst = context.createBufferSource();
      burst.buffer = buffer;
      burst.connect(exit);
      burst.start();
      heard.beats.push(performance.now());
    };
    play();
    const timer = setInterval(play, 1000 * BEAT);
    const canvas = document.createElement('canvas');
    canvas.getContext('2d');
    const stream = new MediaStream([...canvas.captureStream(1).getVideoTracks(), ...exit.stream.getAudioTracks()]);
    heard.streams.push(stream);
    const watch = setInterval(() => {
      if (stream.getTracks().some(({ readyState }) => readyState === 'live')) return;
      clearInterval(timer);
      clearInterval(watch);
      void context.close();
    }, 100);
    return stream;
  };
}
