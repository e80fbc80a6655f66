/* eslint-disable @typescript-eslint/no-unused-expressions */
// Runs inside the interpreter: what a preset says of itself, as JSON. The other side checks each field.
((value) => {
  if (value === null || typeof value !== 'object') return 'null';
  const { id, name, icon, description, category, mode, canvas2d, requires, params, setup } = value;
  const isCallable = typeof setup === 'function';
  return JSON.stringify({ id, name, icon, description, category, mode, canvas2d, requires, params, isCallable });
});
