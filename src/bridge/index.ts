import { contextBridge } from 'electron';
import type { BridgeObjects } from '@shared/bridge';
import { bridgeObjects } from './objects';

/** Runs in the page before its own code. */
function publish(objects: BridgeObjects): void {
  if (process.contextIsolated) {
    try {
      for (const [name, object] of Object.entries(objects)) contextBridge.exposeInMainWorld(name, object);
    } catch (error) {
      console.error(error);
    }
  } else {
    const { lightEngine: _isolatedOnly, ...rest } = objects;
    Object.assign(window, rest);
  }
}

/** On Wayland every picture of the screen asks the user anew: there the page captures it by itself, and asks once. */
const { screenCapture: _asksEachTime, ...onWayland } = bridgeObjects;

publish(process.env.XDG_SESSION_TYPE === 'wayland' ? onWayland : bridgeObjects);
