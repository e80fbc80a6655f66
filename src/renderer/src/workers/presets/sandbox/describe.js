/* eslint-disable @typescript-eslint/no-unused-expressions */
// Runs inside the interpreter: what a preset says of itself, as JSON. The other side checks each field.

// What a preset has at hand when it plays is there, and does nothing.
const anything = new Proxy(() => {}, { get: () => anything, apply: () => anything, construct: () => anything });
for (const name of ['document', 'console', '__LV_SCREEN_PRESET__', '__LV_CAMERA_PRESET__']) globalThis[name] = anything;

((value) => {
  if (value === null || typeof value !== 'object') return 'null';
  const { id, name, icon, description, category, mode, canvas2d, requires, params, setup } = value;
  const isCallable = typeof setup === 'function';
  return JSON.stringify({ id, name, icon, description, category, mode, canvas2d, requires, params, isCallable });
});
