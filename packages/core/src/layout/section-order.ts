/**
 * The order in which a person arranged the sections of a sidebar: their keys. It also holds the keys of sections
 * that are not on screen now, so that each comes back to its place.
 */
export type SectionOrder = readonly string[];

/** What is kept on the device, read as an order; whatever else stands there counts as none. */
export function readSectionOrder(raw: unknown): SectionOrder {
  return Array.isArray(raw) && raw.every((key) => typeof key === 'string') ? raw : [];
}

/** The keys on screen, handed in their default order, as they are to be drawn. */
export function sectionsInOrder(shown: SectionOrder, saved: SectionOrder): string[] {
  return withMissingKeys(
    saved.filter((key) => shown.includes(key)),
    shown,
  );
}

/** The order to keep, from the keys on screen as a drag left them and the order kept so far. */
export function sectionOrderToSave(moved: SectionOrder, saved: SectionOrder): string[] {
  return withMissingKeys(moved, saved);
}

/** `order`, with each key that only `reference` has put right after the one that it follows there. */
export function withMissingKeys(order: SectionOrder, reference: SectionOrder): string[] {
  const keys = [...new Set(order)];
  let before: string | undefined;
  for (const key of reference) {
    if (!keys.includes(key)) keys.splice(before === undefined ? 0 : keys.indexOf(before) + 1, 0, key);
    before = key;
  }
  return keys;
}
