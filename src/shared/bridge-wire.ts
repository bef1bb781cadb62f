/**
 * The way between a bridge script and the main process. The program's bridge objects are written
 * over it, so that they know nothing of the desktop shell that carries the messages.
 *
 * What passes is data: texts, numbers, truth values, null, undefined, lists, plain records, dates,
 * maps, sets and bytes. Functions do not pass.
 */
export interface BridgeWire {
  /** The operating system as the runtime names it: "win32", "darwin", "linux" and others. */
  readonly platform: string;
  /** Settles with the main process's answer, or fails with an error that carries its words. */
  ask(channel: string, value?: unknown): Promise<unknown>;
  /** Sends one way: no answer comes back. */
  tell(channel: string, value?: unknown): void;
  /** Hears what the main process sends; answers the call that takes this listener off again. */
  on(channel: string, listener: (value: unknown) => void): () => void;
  /** Puts an object of data and functions on the page. The page can neither change nor remove it. */
  expose(name: string, object: object): void;
}

/**
 * How an answer travels. A failure goes as its words alone: a shell that carries an error by itself
 * puts words of its own around them.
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
