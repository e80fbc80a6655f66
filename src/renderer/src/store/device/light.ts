/*
 * Keeps the light tables of the active keyboard next to the handles of the running music mode. The
 * tables are filled from outside when their areas are read, while the music code hands in its
 * stream, context, worker and analyser through the setters. `noLight` is apart so that a change of
 * keyboard can empty the tables and leave the music alone.
 */
import { create } from 'zustand';
import { readArea } from './reading';

/** What the keyboard fills. */
export const noLight = {
  lightRectData: [] as number[],
  defaultCustomLightEffect: [] as number[],
  customLightData: [] as number[],
};

interface MusicHandles {
  musicStream: MediaStream | null;
  audioContext: AudioContext | null;
  musicWorker: Worker | null;
  musicAnalyser: AnalyserNode | null;
  openMusicService: boolean;
  /** Counts the endings: a start that is still under way finds out that it was stopped. */
  musicEndings: number;
}

interface LightActions {
  setMusicStream(stream: MediaStream): void;
  setAudioContext(context: AudioContext): void;
  setMusicWorker(worker: Worker): void;
  setMusicAnalyser(analyser: AnalyserNode): void;
  closeMusicService(): void;
  setOpenMusicService(open: boolean): void;
  getCustomLightData(): Promise<number[]>;
  getDefaultCustomLightEffect(): Promise<number[]>;
}

/** Per-key colours, which light belongs to which key, and what the music-reactive mode holds open. */
export const useLightStore = create<typeof noLight & MusicHandles & LightActions>()((set, get) => ({
  ...noLight,
  musicStream: null,
  audioContext: null,
  musicWorker: null,
  musicAnalyser: null,
  openMusicService: false,
  musicEndings: 0,
  setMusicStream: (musicStream) => set({ musicStream }),
  setAudioContext: (audioContext) => set({ audioContext }),
  setMusicWorker: (musicWorker) => set({ musicWorker }),
  setMusicAnalyser: (musicAnalyser) => set({ musicAnalyser }),
  // Can be called at any time, as handles that are null are skipped. Setting them to null
  // afterwards keeps a second call from closing the same context again.
  closeMusicService: () => {
    const { musicWorker, audioContext, musicStream, musicEndings } = get();
    musicWorker?.terminate();
    void audioContext?.close();
    musicStream?.getTracks().forEach((track) => track.stop());
    // The count rises even if nothing was open yet: a start that saw 0 finds 1 and knows that it
    // was stopped.
    set({
      musicWorker: null,
      audioContext: null,
      musicStream: null,
      openMusicService: false,
      musicAnalyser: null,
      musicEndings: musicEndings + 1,
    });
  },
  // Opening only sets the flag; closing also releases all handles.
  setOpenMusicService: (open) => (open ? set({ openMusicService: true }) : get().closeMusicService()),
  getCustomLightData: () => readArea('customLightData'),
  getDefaultCustomLightEffect: () => readArea('defaultCustomLightEffect'),
}));
