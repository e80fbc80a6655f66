/*
 * Answers each request with a file from the built page's folder, and gives the address of its hub
 * once the server listens. `LUMIVANE_OUT` has to be set before.
 */
import { createServer } from 'node:http';
import { readFile } from 'node:fs/promises';
import type { AddressInfo } from 'node:net';
import path from 'node:path';

const types: Record<string, string> = { '.html': 'text/html', '.js': 'text/javascript', '.css': 'text/css' };

/** The built page alone, as any web server would give it. */
export function servePage() {
  const root = path.join(process.env.LUMIVANE_OUT!, 'page');
  const server = createServer(async ({ url }, response) => {
    const name = url === '/' ? '/index.html' : new URL(url!, 'http://page').pathname;
    // A file that cannot be read becomes null, which gives a 404 with an empty body.
    const file = await readFile(path.join(root, name)).catch(() => null);
    response.writeHead(file ? 200 : 404, { 'content-type': types[path.extname(name)] ?? 'application/octet-stream' });
    response.end(file);
  });
  return new Promise<{ address: string; close: () => void }>((resolve) => {
    // Port 0 takes any free port, whose number is known only in this callback.
    server.listen(0, '127.0.0.1', () => resolve({
      address: `http://127.0.0.1:${(server.address() as AddressInfo).port}/#/hub`,
      close: () => server.close(),
    }));
  });
}
