/**
 * The picked Environments that are being saved, by the id of the conversation or draft. A message waits for the save of
 * its own Environment.
 */
export interface EnvironmentSaveStore {
  underWay(key: string): Promise<unknown> | null;
  /** The returned promise has the result of `saving`. */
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
