/** The most that are kept. A page decides how many fields it has. */
const MOST_HELD = 100;

/** What the secret fields of a tab have held, as far as a read or an act has met it, also in earlier documents. */
export interface HeldSecrets {
  add(values: readonly string[]): void;
  all(): string[];
}

export function createHeldSecrets(): HeldSecrets {
  /** The latest comes last. */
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
