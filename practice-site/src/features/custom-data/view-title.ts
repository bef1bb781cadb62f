/*
 * Turns one row into a single line of text. Each token that the view picks is resolved to a field,
 * checked against what the reader may see, turned into words and given its prefix and suffix; the
 * parts are then joined by spaces in the order of the picks.
 */
import { pickedAffixes, withAffix } from '@velmora/core/custom-table/field-layout/field-affix';
import { fieldIdOf } from '@velmora/core/custom-table/field-layout/field-layout';
import { seesEntry } from '@velmora/core/custom-table/table/field-access';
import type { StoredView } from '../table-view/stored-view';
import type { RowReader } from './row-reader';
import { wordsOfValue } from './sent-value';
import type { StoredRow } from './stored-row';

/** The title of a row on a board or in a calendar: the values of the fields that the view picks for it. */
export function titleInView(
  reader: RowReader,
  row: StoredRow,
  view: StoredView,
  picks: readonly string[] = ['title'],
): string {
  const { site } = reader;
  const { fields } = site.tables.customTables.get(row.tableId)!;
  const seen = reader.rightsFor(row, view)?.fields;
  const affixes = new Map(
    pickedAffixes(picks, view.field_layout).map(([token, prefix, suffix]) => [token, { prefix, suffix }]),
  );
  return picks
    .flatMap((token) => {
      const column = token === 'title' ? token : fields.find(({ id }) => id === fieldIdOf(token));
      // An unknown field, an unseen one and an empty value all become '', so their affixes vanish
      // with them.
      const words = column && seesEntry(seen, token) ? wordsOfValue(reader, row, column) : '';
      return words ? [withAffix(words, affixes.get(token))] : [];
    })
    .join(' ');
}
