export type InTurn = <Answer>(work: () => Promise<Answer>) => Promise<Answer>;

/** Works run in the order asked, each once the one before has ended, well or not. */
export function createInTurn(): InTurn {
  let last: Promise<unknown> = Promise.resolve();
  return (work) => {
    const done = last.then(work);
    last = done.catch(() => {});
    return done;
  };
}
