/** Returns a function that starts each work when the one before it has ended, whether that one failed or not. */
export function createOneAfterAnother(): <Result>(work: () => Result | Promise<Result>) => Promise<Result> {
  let last: Promise<unknown> = Promise.resolve();
  return (work) => {
    const result = last.then(work);
    last = result.catch(() => {});
    return result;
  };
}
