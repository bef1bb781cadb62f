/** The value if it is in the list, else null. A newer site may send values that this build does not know. */
export function knownValueOf<Known>(value: unknown, known: readonly Known[]): Known | null {
  return known.find((entry) => entry === value) ?? null;
}
