/** The names of the Feature Flags that an answer lists. One that predates the list counts as none. */
export function readFeatures(value: unknown): string[] {
  return Array.isArray(value) ? value.filter((name) => typeof name === 'string') : [];
}

/** A copy kept on the device may be older than the list. */
export const hasFeature = (features: readonly string[] | undefined, name: string): boolean =>
  features?.includes(name) ?? false;
