import type { BridgeWire } from '../shared/bridge-wire';

/** Reads a value from the main process into a fresh one of the promised shape, or into undefined. */
type Reader<Value> = (value: unknown) => Value | undefined;

/**
 * Hands a channel's values to a page's listener: only what is of the promised shape, and nothing of the message it
 * came in. Answers the call that takes the listener off again.
 */
export function hear<Value>(
  wire: BridgeWire,
  channel: string,
  read: Reader<Value>,
  listener: (value: Value) => void,
): () => void {
  return wire.on(channel, (value) => {
    const passed = read(value);
    if (passed !== undefined) listener(passed);
  });
}
