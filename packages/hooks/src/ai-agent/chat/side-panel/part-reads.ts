/** Orders the reads of one Side Panel part, and knows whether the part still owes one. */
export interface PartReads {
  /** Returns the number of the new read. */
  begin(): number;
  isLatest(read: number): boolean;
  land(read: number, answered: boolean): void;
  owesRead(): boolean;
  /** The part is no longer drawn, so no read begun so far is owed. */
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
