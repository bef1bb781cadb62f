export interface OneReadAtATime {
  /** Reads now, or once more when the read under way has ended. */
  ask(): void;
  /** No read begins after it, and one under way hears that it was stopped. */
  stop(): void;
}

/** Runs one read at a time. However many are asked for meanwhile, one more follows it. `read` never rejects. */
export function createOneReadAtATime(read: (isStopped: () => boolean) => Promise<void>): OneReadAtATime {
  let reading = false;
  let owed = false;
  let stopped = false;

  const run = async () => {
    if (reading || stopped) {
      owed = true;
      return;
    }
    reading = true;
    do {
      owed = false;
      await read(() => stopped);
    } while (owed && !stopped);
    reading = false;
  };

  return {
    ask: () => void run(),
    stop() {
      stopped = true;
    },
  };
}
