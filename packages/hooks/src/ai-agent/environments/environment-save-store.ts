/**
 * The picked Environments that are being saved, by the id of the conversation or draft. A message waits for the save of
 * its own Environment.
 */
export interface EnvironmentSaveStore {
  running(key: string): Promise<string | null> | null;
  /** The returned promise has the result of `saving`: why the Environment was not saved, or null. */
  track(key: string, saving: Promise<string | null>): Promise<string | null>;
}

export function createEnvironmentSaveStore(): EnvironmentSaveStore {
  const saves = new Map<string, Promise<string | null>>();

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
