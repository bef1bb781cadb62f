import {
  FILTER_KINDS,
  type ListFilter,
  type ListRow,
  type RowCall,
} from '@velmora/core/list-table/list-answer';
import {
  canClearQuery,
  clearedQuery,
  type FilterValue,
  type ListOrder,
  listOrderOf,
  type ListQuery,
  type ListQueryKeeper,
  withFilter,
  withNextOrder,
  withSearch,
} from '@velmora/core/list-table/list-query';
import { type PlacedReasons, placeReasons } from '@velmora/core/list-table/place-reasons';

import type { ListTableView } from './use-list-answer';

export type OnRowAct = (call: RowCall, row: ListRow) => void;

/** The state of a List Table, and the functions that its components call. */
export interface ListTableControls {
  /** Why the site refused the query, by filter. */
  placed: PlacedReasons;
  /** The search text. */
  words: string;
  /** Contains a value for each filter in the plan. */
  values: Record<string, FilterValue>;
  canClear: boolean;
  /** The order that the site has used. Null while no page is shown. */
  order: ListOrder | null;
  filter(filter: Pick<ListFilter, 'key'>, value: FilterValue): void;
  search(words: string): void;
  clear(): void;
  sort(key: string): void;
  toPage(page: number): void;
  press(call: RowCall, row: ListRow): void;
}

export interface ListTableControlParts {
  view: ListTableView;
  keeper: ListQueryKeeper;
  /** Shows the question before an action is sent to the site. */
  ask(call: RowCall): void;
  onAct?: OnRowAct;
}

export function listTableControls({ view, keeper, ask, onAct }: ListTableControlParts): ListTableControls {
  const { query } = keeper;
  const { plan, page, reasons } = view;
  const filters = plan?.filters ?? [];
  const isRefused = Object.keys(reasons).length > 0;

  return {
    placed: placeReasons(
      reasons,
      filters.map(({ key }) => key),
    ),
    words: query.search,
    values: Object.fromEntries(filters.map((filter) => [filter.key, valueOf(filter, query)])),
    canClear: canClearQuery(query, isRefused),
    order: listOrderOf(page?.state.sort ?? null),
    filter: ({ key }, value) => keeper.write(withFilter(query, key, value)),
    search: (words) => keeper.write(withSearch(query, words)),
    clear: () => keeper.write(clearedQuery(query, isRefused)),
    sort(key) {
      if (page) keeper.write(withNextOrder(query, key, page.state.sort, page.table.default_order));
    },
    toPage: (number) => keeper.write({ ...query, page: number }),
    press: (call, row) => (call.method === null ? onAct?.(call, row) : ask(call)),
  };
}

/** The query may come from a manually typed link, so the value may not fit the kind of filter. */
function valueOf({ key, type }: ListFilter, query: ListQuery): FilterValue {
  const value = query.filters[key];
  if (type === FILTER_KINDS.days) return typeof value === 'object' ? value : { from: '', to: '' };
  return typeof value === 'string' ? value : '';
}
