import type { TableView } from '../../table-view/table-view';
import { fieldIdOf, type CardSettings, type FieldLayoutEntry } from '../field-layout/field-layout';
import { cardSettingsIn } from '../field-layout/row-layout';
import type { CustomTable } from '../table/custom-table';
import type { FieldAccessMap } from '../table/field-access';
import type { PickedPerson } from './field-filter';
import { asPickedPerson } from './filter-kind-rules';
import { TITLE_LINE_KEY } from './filter-line';

/** The properties of a view that its filter depends on. */
export interface RowFilterBasis {
  /** The id of the view. Filters are stored by view, so two views of one table have separate ones. */
  key: string | null;
  /** Null until the tables are loaded. */
  table: CustomTable | null;
  fieldAccess?: FieldAccessMap;
  /** The default filters of the view, by the keys of their lines. */
  defaults?: Record<string, unknown>;
  /** The keys of lines that return to their default when they are cleared. */
  switches?: ReadonlySet<string>;
  /** The signed-in person. */
  person?: PickedPerson;
}

export type CurrentUser = { id: string; name: string; avatarUrl?: string | null } | null | undefined;

export function viewRowFilterBasis({
  pickedView: view,
  pickedTable: table,
  currentUser,
}: {
  pickedView: TableView | null;
  pickedTable: CustomTable | null;
  currentUser: CurrentUser;
}): RowFilterBasis {
  return {
    key: view?.id ?? null,
    table,
    ...(view?.field_words && { fieldAccess: view.field_words }),
    defaults: defaultFiltersIn(table, view?.field_layout),
    switches: switchedLinesIn(table, view?.field_layout),
    ...(currentUser && { person: asPickedPerson(currentUser) }),
  };
}

type FieldLayout = readonly FieldLayoutEntry[] | null | undefined;

/**
 * The settings that a view stores for the field of each filter line, by the key of the line. Hidden fields are
 * included.
 */
function lineSettingsIn(table: CustomTable | null, fieldLayout: FieldLayout): Map<string, CardSettings> {
  const settings = new Map<string, CardSettings>();
  if (!table) return settings;
  for (const [token, card] of cardSettingsIn(table, fieldLayout)) {
    if (token === 'content') continue;
    settings.set(token === 'title' ? TITLE_LINE_KEY : String(fieldIdOf(token)), card);
  }
  return settings;
}

const defaultFiltersIn = (table: CustomTable | null, fieldLayout: FieldLayout) =>
  Object.fromEntries(
    [...lineSettingsIn(table, fieldLayout)].flatMap(([key, { default_filter: filter }]) =>
      filter ? [[key, filter]] : [],
    ),
  );

const switchedLinesIn = (table: CustomTable | null, fieldLayout: FieldLayout): ReadonlySet<string> =>
  new Set(
    [...lineSettingsIn(table, fieldLayout)].flatMap(([key, card]) =>
      card.keeps_default_filter ? [key] : [],
    ),
  );
