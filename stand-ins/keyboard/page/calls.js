const notice = document.querySelector('#notice');

/** The address that opened this page holds an invitation. It buys the token, which this browser keeps. */
export async function signIn() {
  const invitation = location.hash.slice(1);
  if (!invitation) return;
  history.replaceState(null, '', '/');
  const response = await fetch('/sign-in', { method: 'POST', body: JSON.stringify({ invitation }) });
  if (response.ok) localStorage.setItem('token', (await response.json()).token);
}

const send = (method, path, body) => fetch(path, {
  method,
  headers: { authorization: `Bearer ${localStorage.getItem('token')}` },
  body: body && JSON.stringify(body),
});

/** Hands over each line of an answer that never ends. */
export async function listen(path, take) {
  const { ok, body } = await send('GET', path);
  if (!ok) return;
  let rest = '';
  for await (const text of body.pipeThrough(new TextDecoderStream())) {
    const lines = (rest + text).split('\n');
    rest = lines.pop();
    for (const line of lines) take(JSON.parse(line));
  }
}

export async function call(method, path, body) {
  const response = await send(method, path, body);
  if (response.status === 401) throw new Error('Open this page from the address that the program shows.');
  const result = await response.json();
  if (!response.ok) throw new Error(result.error);
  return result;
}

/** Tells what went wrong, or that all is well. */
export function show(error) {
  const text = error instanceof TypeError
    ? 'The program has ended. Its next start prints a new address.'
    : error?.message ?? '';
  if (notice.textContent !== text) notice.textContent = text;
}

/** Keys that go down and up by themselves; several at once, if need be. */
export const stroke = (base, body) => void call('POST', `${base}/stroke`, body).catch(show);

let hand = Promise.resolve();

/** What a hand does goes one by one, since two calls may overtake each other. */
export function act(method, path, body) {
  show(null);
  hand = hand.then(() => call(method, path, body)).catch(show);
}
