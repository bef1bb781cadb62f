/** The child pages that a body does not link yet, each once, in the order in which they first appear. */
export function missingChildIds(childIds: Iterable<string>, existing: ReadonlySet<string>): string[] {
  return [...new Set(childIds)].filter((id) => !existing.has(id));
}
