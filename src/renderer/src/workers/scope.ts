/** What a worker sees of itself; the page's types know it only from outside. */
interface WorkerScope<In, Out> {
  onmessage: ((event: MessageEvent<In>) => void) | null;
  postMessage(message: Out, transfer: Transferable[]): void;
}

/** Answers the messages of the page that started this worker. */
export function serve<In, Out>(
  create: (post: (message: Out, transfer?: Transferable[]) => void) => (message: In) => void,
): void {
  const scope = globalThis as unknown as WorkerScope<In, Out>;
  const receive = create((message, transfer = []) => scope.postMessage(message, transfer));
  scope.onmessage = ({ data }) => receive(data);
}
