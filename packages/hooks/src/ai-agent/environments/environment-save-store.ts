/** The saves of Environment picks that are on their way, by conversation or draft. A send waits for its own. */
export interface EnvironmentSaveStore {
  underWay(key: string): Promise<unknown> | null;
  /** The returned promise settles as `saving` does. */
  hold<Outcome>(key: string, saving: Promise<Outcome>): Promise<Outcome>;
}

export function createEnvironmentSaveStore(): EnvironmentSaveStore {
  const saves = new Map<string, Promise<unknown>>();

  return {
    underWay: (key) => saves.get(key) ?? null,
    hold(key, saving) {
      const held = saving.finally(() => {
        if (saves.get(key) === held) saves.delete(key);
      });
      saves.set(key, held);
      return held;
    },
  };
}
