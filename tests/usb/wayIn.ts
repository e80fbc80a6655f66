import { connect, createServer } from 'node:net';

/** Between a greeting and the port at its end, a request also names a host: here it is always this machine. */
const GREETED = Uint8Array.of(5, 0);
const CONNECTED = Uint8Array.of(5, 0, 0, 1, 0, 0, 0, 0, 0, 0);

/** The browser runs outside the virtual machine. Through this SOCKS proxy it reaches the program inside. */
export default async function openWayIn(): Promise<() => void> {
  const server = createServer((outside) => {
    outside.on('error', () => {}).once('data', () => {
      outside.write(GREETED);
      outside.once('data', (request) => {
        const inside = connect(request.readUInt16BE(request.length - 2), '127.0.0.1', () => outside.write(CONNECTED));
        inside.on('error', () => outside.destroy());
        outside.pipe(inside).pipe(outside);
      });
    });
  });
  await new Promise<void>((resolve) => server.listen(Number(process.env.LUMIVANE_WAY_IN), resolve));
  return () => server.close();
}
