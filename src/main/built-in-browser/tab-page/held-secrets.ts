/** The limit for the kept values, because a page can have any number of fields. */
const MOST_HELD = 100;

/**
 * The values of the secret fields of a tab that were seen by any read or act, including those of earlier documents.
 */
export interface HeldSecrets {
  add(values: readonly string[]): void;
  all(): string[];
}

export function createHeldSecrets(): HeldSecrets {
  /** The most recent value is the last. */
  const held = new Set<string>();
  return {
    add(values) {
      for (const value of values) {
        held.delete(value);
        held.add(value);
        const [oldest] = held;
        if (held.size > MOST_HELD) held.delete(oldest!);
      }
    },
    all: () => [...held],
  };
}
