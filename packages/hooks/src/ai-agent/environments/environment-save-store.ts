/**
 * The picked Environments that are being saved, by the id of the conversation or draft. A message waits for the save of
 * its own Environment.
 */
export interface EnvironmentSaveStore {
  running(key: string): Promise<unknown> | null;
  /** The returned promise has the result of `saving`. */
  track<Outcome>(key: string, saving: Promise<Outcome>): Promise<Outcome>;
}

export function createEnvironmentSaveStore(): EnvironmentSaveStore {
  const saves = new Map<string, Promise<unknown>>();

  return {
    running: (key) => saves.get(key) ?? null,
    track(key, saving) {
      const tracked = saving.finally(() => {
        if (saves.get(key) === tracked) saves.delete(key);
      });
      saves.set(key, tracked);
      return tracked;
    },
  };
}
