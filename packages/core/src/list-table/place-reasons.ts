const FILTER = 'filter';

export interface PlacedReasons {
  byFilter: Record<string, string[]>;
  /** The reasons about the order, the page, the search, or the filters as a whole. */
  rest: string[];
}

/** Puts each reason for which the site refused a query under the first filter that its key names. */
export function placeReasons(
  reasons: Readonly<Record<string, readonly string[]>>,
  filterKeys: readonly string[],
): PlacedReasons {
  const placed: PlacedReasons = { byFilter: {}, rest: [] };

  for (const [about, words] of Object.entries(reasons)) {
    const key = filterKeys.find((each) => `${about}.`.startsWith(`${FILTER}.${each}.`));
    (key === undefined ? placed.rest : (placed.byFilter[key] ??= [])).push(...words);
  }
  return placed;
}
