/** Values that can be read only once, so that they do not apply again when the app is opened later or reloaded. */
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
