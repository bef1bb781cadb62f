import type { SidebarPageRow } from './page-rows';

const RECENT_COUNT = 5;

/** The pages that were edited last, the newest first. Pages with the same time keep their order. */
export function recentPages<Row extends Pick<SidebarPageRow, 'updated_at'>>(pages: readonly Row[]): Row[] {
  // This runs at every change of the page tree, so it finds the newest pages in one pass instead of sorting thousands.
  const recent: Row[] = [];
  for (const page of pages) {
    const place = recent.findLastIndex((other) => (other.updated_at ?? '') >= (page.updated_at ?? '')) + 1;
    if (place === RECENT_COUNT) continue;
    recent.splice(place, 0, page);
    if (recent.length > RECENT_COUNT) recent.pop();
  }
  return recent;
}
