/** Start values that only the first entry into an app may read: no later entry and no reload repeats them. */
export interface QuickStart<Init extends object> {
  take(): Partial<Init>;
}

export function createQuickStart<Init extends object>(init?: Partial<Init>): QuickStart<Init> {
  let held = init;
  return {
    take() {
      const taken = held ?? {};
      held = undefined;
      return taken;
    },
  };
}
