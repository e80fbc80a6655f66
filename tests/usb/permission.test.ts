import { execFileSync, spawn } from 'node:child_process';
import { chmodSync, mkdirSync, mkdtempSync, readFileSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { createInterface } from 'node:readline';
import { scenario } from '../scenario';
import { wasRead } from '../support/reading';

/** Somebody who may not do everything, as most people who use a computer. */
const USER = 65534;

/** A developer's own folders may be closed to others. In the virtual machine this changes nothing outside. */
function openFolders(file: string): void {
  const folder = path.dirname(file);
  if (folder === file) return;
  chmodSync(folder, 0o755);
  openFolders(folder);
}

/** The program as this user starts it, on what the kernel offers. */
async function startAsUser(): Promise<{ page: string; end: () => void }> {
  const data = mkdtempSync(path.join(tmpdir(), 'lumivane-user-'));
  chmodSync(data, 0o777);
  const program = path.join(process.env.LUMIVANE_OUT!, 'host/main.js');
  [program, process.execPath].forEach(openFolders);
  const args = [program, '--no-window', '--no-service', '--keyboard', 'none', '--data', data];
  const host = spawn(process.execPath, args, { uid: USER, gid: USER, stdio: ['ignore', 'pipe', 'ignore', 'ipc'] });
  const line = await new Promise<string>((resolve) => createInterface(host.stdout!).once('line', resolve));
  return { ...JSON.parse(line) as { page: string }, end: () => host.kill() };
}

/** The login service tells in this file who sits at the computer; the machine has none. */
function sitDown(): void {
  mkdirSync('/run/systemd/seats', { recursive: true });
  writeFileSync('/run/systemd/seats/seat0', `IS_SEAT0=1\nACTIVE=1\nACTIVE_UID=${USER}\n`);
}

scenario('the rules of the README let a user open a keyboard that Linux keeps from them', {
  keyboards: ['12924'],
}, async (app) => {
  sitDown();
  const user = await startAsUser();
  try {
    const enter = app.page.locator('.showcase-card .enter');
    await app.page.goto(user.page);
    await enter.click();
    await app.page.getByText('The system does not let Lumivane open the keyboard').waitFor();

    const [, file, rules] = /`(\/etc\/udev\/\S+)`:\n\n```\n([^]*?)```/.exec(readFileSync('README.md', 'utf8'))!;
    writeFileSync(file!, rules!);
    execFileSync('udevadm', ['control', '--reload'], { env: { ...process.env, SYSTEMD_IGNORE_CHROOT: 'yes' } });
    await app.keyboard().unplug();
    await app.page.getByText('No authorized devices').waitFor();
    await app.keyboard().plug();
    await enter.click();
    await wasRead(app.keyboard());
  } finally {
    user.end();
  }
});
