import type { LocalMemory } from '../../platform/platform-interfaces';
import { VIEW_LIST_PATHS, type TableViewKind } from '../../table-view/view-list-paths';

/** The key in local storage for the filters of a page's views. */
export const rowFilterKeyOf = (page: TableViewKind) => `${page}:rowFilter`;

/**
 * Removes all stored filters. They contain typed text and names of people, which the next person on this device must
 * not see.
 */
export function clearKeptRowFilters(memory: Pick<LocalMemory, 'forget'>): void {
  for (const page of Object.keys(VIEW_LIST_PATHS) as TableViewKind[]) memory.forget(rowFilterKeyOf(page));
}
