/** Tells for one part of the Side Panel which read is the newest, and whether a read must be repeated. */
export interface PartReads {
  /** Returns the number of the new read. */
  begin(): number;
  isLatest(read: number): boolean;
  land(read: number, answered: boolean): void;
  owesRead(): boolean;
  /** Called when the part is no longer shown. Reads that have begun are not repeated. */
  leave(): void;
}

export function createPartReads(): PartReads {
  let latest = 0;
  let leftAt = 0;
  let owed = false;

  return {
    begin() {
      owed = false;
      return ++latest;
    },
    isLatest: (read) => read === latest,
    land(read, answered) {
      owed = read > leftAt && !answered;
    },
    owesRead: () => owed,
    leave() {
      owed = false;
      leftAt = latest;
    },
  };
}
