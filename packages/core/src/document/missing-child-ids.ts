/** The child pages to which a body has no link yet, each once and in their order. */
export function missingChildIds(childIds: Iterable<string>, existing: ReadonlySet<string>): string[] {
  return [...new Set(childIds)].filter((id) => !existing.has(id));
}
