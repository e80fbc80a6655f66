/** What a worker sees of itself; the page's types know it only from outside. */
interface WorkerScope<In, Out> {
  onmessage: ((event: MessageEvent<In>) => void) | null;
  postMessage(message: Out): void;
}

/** Answers the messages of the page that started this worker. */
export function serve<In, Out>(create: (post: (message: Out) => void) => (message: In) => void): void {
  const scope = globalThis as unknown as WorkerScope<In, Out>;
  const receive = create((message) => scope.postMessage(message));
  scope.onmessage = ({ data }) => receive(data);
}
