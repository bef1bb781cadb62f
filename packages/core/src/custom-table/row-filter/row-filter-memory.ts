import type { LocalMemory } from '../../platform/platform-interfaces';
import { VIEW_LIST_PATHS, type TableViewKind } from '../../table-view/view-list-paths';

/** Where the device keeps the Row Filters of a page's views. */
export const rowFilterKeyOf = (page: TableViewKind) => `${page}:rowFilter`;

/** They hold words that a person typed and names of people, so the next person must not find them. */
export function clearKeptRowFilters(memory: Pick<LocalMemory, 'forget'>): void {
  for (const page of Object.keys(VIEW_LIST_PATHS) as TableViewKind[]) memory.forget(rowFilterKeyOf(page));
}
