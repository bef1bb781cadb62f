/** Tells for one part of the Side Panel which read is the newest, and whether a read must be repeated. */
export interface PartReads {
  /** Returns the number of the new read. */
  begin(): number;
  isLatest(read: number): boolean;
  /** Called when the newest read has ended. If it failed, it must be repeated. */
  end(read: number, succeeded: boolean): void;
  needsRetry(): boolean;
  /** Called when the part is no longer shown. Reads that have begun are not repeated. */
  leave(): void;
}

export function createPartReads(): PartReads {
  let latest = 0;
  let leftAt = 0;
  let hasFailed = false;

  return {
    begin() {
      hasFailed = false;
      return ++latest;
    },
    isLatest: (read) => read === latest,
    end(read, succeeded) {
      hasFailed = read > leftAt && !succeeded;
    },
    needsRetry: () => hasFailed,
    leave() {
      hasFailed = false;
      leftAt = latest;
    },
  };
}
