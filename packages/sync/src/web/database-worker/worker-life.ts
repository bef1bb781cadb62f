import { createListeners } from '@velmora/core/async/listeners';

/** Thrown if the database's worker ended during a call. It is unknown whether a write was stored. */
export class WorkerDied extends Error {
  override readonly name = 'WorkerDied';

  constructor() {
    super('The worker of the local database died.');
  }
}

export interface WorkerLife {
  /** Runs a call to the worker. If the worker ends, it never responds, so the call rejects with `WorkerDied`. */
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
