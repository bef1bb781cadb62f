/** Returns the previous result as long as the arguments are the same objects as in the last call. */
export function rememberLast<Args extends unknown[], Result>(
  work: (...args: Args) => Result,
): (...args: Args) => Result {
  let last: { args: Args; result: Result } | null = null;
  return (...args) => {
    if (!last?.args.every((arg, at) => Object.is(arg, args[at]))) last = { args, result: work(...args) };
    return last.result;
  };
}
