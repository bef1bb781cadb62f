import type { BridgeWire } from '../shared/bridge-wire';

/** Checks a value from the main process. Returns a new value with the expected shape, or undefined. */
type Reader<Value> = (value: unknown) => Value | undefined;

/**
 * Calls a page's listener with a channel's values, if they have the expected shape. The listener gets nothing else of
 * the message. Returns the function that unsubscribes it.
 */
export function listen<Value>(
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
