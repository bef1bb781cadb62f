/**
 * The keys of a sidebar's sections in the order that the person chose. Sections that are hidden now are included, so
 * that each comes back to its place.
 */
export type SectionOrder = readonly string[];

/** Reads the order that is stored on the device. Anything of another shape counts as no order. */
export function readSectionOrder(raw: unknown): SectionOrder {
  return Array.isArray(raw) && raw.every((key) => typeof key === 'string') ? raw : [];
}

/** The keys of the shown sections in the saved order. `shown` has them in their default order. */
export function sectionsInOrder(shown: SectionOrder, saved: SectionOrder): string[] {
  return withMissingKeys(
    saved.filter((key) => shown.includes(key)),
    shown,
  );
}

/** The order to save, from the shown keys after a drag and the order saved before. */
export function sectionOrderToSave(moved: SectionOrder, saved: SectionOrder): string[] {
  return withMissingKeys(moved, saved);
}

/** `order` with the keys that only `reference` has. Each is put after the key that it follows in `reference`. */
export function withMissingKeys(order: SectionOrder, reference: SectionOrder): string[] {
  const keys = [...new Set(order)];
  let before: string | undefined;
  for (const key of reference) {
    if (!keys.includes(key)) keys.splice(before === undefined ? 0 : keys.indexOf(before) + 1, 0, key);
    before = key;
  }
  return keys;
}
