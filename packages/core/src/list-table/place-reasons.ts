const FILTER = 'filter';

export interface PlacedReasons {
  byFilter: Record<string, string[]>;
  /** Errors about the order, the page, the search, or the filters as a whole. */
  rest: string[];
}

/** Assigns each reason why the site refused a query to the first filter that its key names. */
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
