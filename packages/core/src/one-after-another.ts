/**
 * Returns a function that starts each work when the one before it has ended, whether that one failed or not, and at once
 * if none is under way. With a key, such as a row's id, a work waits only for those of the same key.
 */
export function createOneAfterAnother<Key = void>() {
  const lastOf = new Map<Key, Promise<void>>();

  return <Result>(work: () => Result | Promise<Result>, key: Key): Promise<Result> => {
    const before = lastOf.get(key);
    let tellEnd = () => {};
    const ended = new Promise<void>((resolve) => (tellEnd = resolve));
    lastOf.set(key, ended);

    const start = async () => work();
    const result = before ? before.then(start) : start();
    const end = () => {
      if (lastOf.get(key) === ended) lastOf.delete(key);
      tellEnd();
    };
    result.then(end, end);
    return result;
  };
}
