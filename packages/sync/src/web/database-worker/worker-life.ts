import { createListeners } from '@velmora/core/async/listeners';

/** The database's worker died while a call to it was under way. A write may or may not have been kept. */
export class WorkerDied extends Error {
  override readonly name = 'WorkerDied';

  constructor() {
    super('The worker of the local database died.');
  }
}

export interface WorkerLife {
  /** Runs a call to the worker. A dead worker never responds, so the call then rejects with `WorkerDied`. */
  guard<Result>(call: () => Promise<Result>): Promise<Result>;
  end(): void;
}

export function createWorkerLife(): WorkerLife {
  const ended = createListeners();
  let hasEnded = false;
  return {
    guard: (call) =>
      new Promise((resolve, reject) => {
        if (hasEnded) return reject(new WorkerDied());
        const unsubscribe = ended.on(() => reject(new WorkerDied()));
        call().then(resolve, reject).finally(unsubscribe);
      }),
    end() {
      hasEnded = true;
      ended.tell();
    },
  };
}
