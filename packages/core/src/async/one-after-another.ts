/**
 * Returns a function that starts each task when the one before it has ended, even if that one failed. With a key, such
 * as a row's id, a task waits only for those with the same key.
 */
export function createOneAfterAnother<Key = void>() {
  const lastOf = new Map<Key, Promise<void>>();

  return <Result>(work: () => Result | Promise<Result>, key: Key): Promise<Result> => {
    const result = (lastOf.get(key) ?? Promise.resolve()).then(work);
    const end = () => {
      if (lastOf.get(key) === ended) lastOf.delete(key);
    };
    const ended = result.then(end, end);
    lastOf.set(key, ended);
    return result;
  };
}
