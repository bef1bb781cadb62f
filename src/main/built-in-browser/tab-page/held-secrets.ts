/** The limit for the kept values, because a page can have any number of fields. */
const MOST_HELD = 100;

/**
 * The values that the secret fields in a conversation's tabs have had, including those of earlier documents. The
 * documents report them, and acts and reads find them.
 */
export interface HeldSecrets {
  add(values: readonly string[], host: string): void;
  /** Returns only this website's values, so that other websites cannot hide its texts from the agent. */
  of(host: string): string[];
  all(): string[];
}

export function createHeldSecrets(): HeldSecrets {
  /** The most recent value is the last. Two websites may have the same password. */
  const held = new Map<string, { value: string; host: string }>();
  return {
    add(values, host) {
      for (const value of values) {
        const key = `${host} ${value}`;
        held.delete(key);
        held.set(key, { value, host });
        const [oldest] = held.keys();
        if (held.size > MOST_HELD) held.delete(oldest!);
      }
    },
    of: (host) => [...held.values()].flatMap((each) => (each.host === host ? each.value : [])),
    all: () => Array.from(held.values(), ({ value }) => value),
  };
}
