/** The names of the active Feature Flags. Empty if the response is from a site that does not send them. */
export function readFeatures(value: unknown): string[] {
  return Array.isArray(value) ? value.filter((name) => typeof name === 'string') : [];
}
