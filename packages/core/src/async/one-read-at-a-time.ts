export interface OneReadAtATime {
  /** Starts a read now, or one more when the running read has ended. */
  ask(): void;
  /** No further read begins. The running one learns of it from `isStopped`. */
  stop(): void;
}

/** Runs one read at a time. If more are asked for during a read, one more follows it. `read` must never reject. */
export function createOneReadAtATime(read: (isStopped: () => boolean) => Promise<void>): OneReadAtATime {
  let reading = false;
  let mustReadAgain = false;
  let stopped = false;

  const run = async () => {
    if (reading || stopped) {
      mustReadAgain = true;
      return;
    }
    reading = true;
    do {
      mustReadAgain = false;
      await read(() => stopped);
    } while (mustReadAgain && !stopped);
    reading = false;
  };

  return {
    ask: () => void run(),
    stop() {
      stopped = true;
    },
  };
}
