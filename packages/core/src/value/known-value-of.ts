/** The value if it is in the list, else null: a newer site may write words that this build does not know. */
export function knownValueOf<Known>(value: unknown, known: readonly Known[]): Known | null {
  return known.find((entry) => entry === value) ?? null;
}
