import { expect, test } from 'vitest';
import { deferred } from '@shared/promises';
import { Opening } from './Opening';

const source = () => ({
  closed: 0,
  close() {
    this.closed++;
  },
});

test('what was stopped while it opened is closed when it is open; a new wish keeps it', async () => {
  const opening = new Opening<ReturnType<typeof source>>();
  const answers = [deferred<ReturnType<typeof source>>(), deferred<ReturnType<typeof source>>()];
  let asked = 0;
  const open = () => answers[asked++].promise;
  const [first, second] = [source(), source()];

  const started = opening.start(open);
  await opening.stop();
  answers[0].resolve(first);
  await started;
  expect([opening.current, first.closed]).toEqual([null, 1]);

  const again = opening.start(open);
  await opening.stop();
  const third = opening.start(open);
  answers[1].resolve(second);
  await Promise.all([again, third]);
  expect([opening.current, second.closed, asked]).toEqual([second, 0, 2]);
  await opening.stop();
  expect([opening.current, second.closed]).toEqual([null, 1]);
});

test('a refusal is told to who still waits for it', async () => {
  const opening = new Opening();
  const refuse = () => Promise.reject(new Error('no'));
  await expect(opening.start(refuse)).rejects.toThrow('no');
  const started = opening.start(refuse);
  await opening.stop();
  await expect(started).resolves.toBeUndefined();
});
