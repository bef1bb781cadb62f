/**
 * The connection between a bridge script and the main process. The program's bridge objects only use this, so they
 * work the same in Electron and in the stand-in.
 *
 * It can send data: texts, numbers, booleans, null, undefined, arrays, plain objects, dates, maps, sets and bytes. It
 * cannot send functions.
 */
export interface BridgeWire {
  /** The operating system as Node names it: "win32", "darwin", "linux" and others. */
  readonly platform: string;
  /** Sends a request. Settles with the main process's response, or fails with an error that has its message. */
  ask(channel: string, value?: unknown): Promise<unknown>;
  /** Sends a message without waiting for a response. */
  tell(channel: string, value?: unknown): void;
  /** Listens to what the main process sends. Returns the function that unsubscribes the listener. */
  on(channel: string, listener: (value: unknown) => void): () => void;
  /** Adds an object with data and functions to the page. The page can neither change nor remove it. */
  expose(name: string, object: object): void;
}

/**
 * The form in which a response is sent. Of an error, only the message is sent, because Electron would add its own
 * text to it.
 */
export type BridgeAnswer = { value: unknown } | { failure: string };

export async function bridgeAnswerOf(work: () => unknown): Promise<BridgeAnswer> {
  try {
    return { value: await work() };
  } catch (error) {
    return { failure: error instanceof Error ? error.message : String(error) };
  }
}

export function valueOfBridgeAnswer(answer: BridgeAnswer): unknown {
  if ('failure' in answer) throw new Error(answer.failure);
  return answer.value;
}
