/**
 * A value that is made when it is first asked for, and then kept. An `Intl` object may take 25 ms, which the start of
 * the program would wait for if it were made at the top of a module.
 */
export function atFirstUse<Value extends object>(make: () => Value): () => Value {
  let made: Value | undefined;
  return () => (made ??= make());
}
