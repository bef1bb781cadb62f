export interface HandCall<Args, Answer> {
  args: Args;
  /** `answer` and `fail` resolve after the code that awaited the call has continued. */
  answer(value: Answer): Promise<void>;
  fail(error?: unknown): Promise<void>;
}

/** An asynchronous function whose calls wait until the test answers them, in any order. */
export function handCalls<Args extends unknown[], Answer>() {
  const calls: HandCall<Args, Answer>[] = [];
  const settled = () => new Promise<void>((resolve) => setTimeout(resolve));
  const call = (...args: Args) =>
    new Promise<Answer>((resolve, reject) => {
      calls.push({
        args,
        answer(value) {
          resolve(value);
          return settled();
        },
        fail(error = new TypeError('Failed to fetch')) {
          reject(error);
          return settled();
        },
      });
    });
  return Object.assign(call, { calls, at: (index: number) => calls.at(index)! });
}
