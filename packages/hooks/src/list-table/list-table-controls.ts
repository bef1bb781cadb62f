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
  holdsFilter,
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

/** What a List Table's screen reads, and the moves that it makes. */
export interface ListTableControls {
  placed: PlacedReasons;
  words: string;
  /** Every filter of the plan has a value here, in the shape of its kind. */
  values: Record<string, FilterValue>;
  canClear: boolean;
  holdsFilter: boolean;
  /** The order that the site used. Null while no page is shown. */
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
  /** Opens the question before an act that the site carries out. */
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
    holdsFilter: holdsFilter(query),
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

/** The query may come from a link that someone typed, so a value may have the shape of the other kind. */
function valueOf({ key, type }: ListFilter, query: ListQuery): FilterValue {
  const value = query.filters[key];
  if (type === FILTER_KINDS.days) return typeof value === 'object' ? value : { from: '', to: '' };
  return typeof value === 'string' ? value : '';
}
