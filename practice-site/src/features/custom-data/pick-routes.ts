/*
 * Serves two searches: rows that a relation field may link to, and people who can be chosen in a
 * table. Both begin by checking that the person who asks reaches the table, and both match trimmed
 * text without regard to case. Rows are filtered and titled through a row reader, so the answer
 * depends on who asks.
 */
import { pickEndpoints, type TablePerson } from '@velmora/core/custom-table/field-input/pick-endpoints';
import { found } from '../../kit/refusal';
import { serve } from '../../kit/serve';
import type { Site } from '../../kit/site';
import { avatarUrlOf } from '../../shared/people';
import { allFields } from '../custom-table/stored-table';
import { reachesTable } from '../custom-table/table-answer';
import { createRowReader } from './row-reader';
import { titleSeen } from './sent-value';
import { rowsOfTable } from './stored-row';
import { mayLink } from './write-values';

const MOST_ROWS = 30;

/** What the inputs of 關聯 and 人員 fields search. */
export const pickRoutes = [
  serve(pickEndpoints.linkableRows, ({ person, params, query: { search = '', row } }, site) => {
    // Route parameters are text and field ids are numbers, hence the conversion.
    const field = found(
      allFields(site.tables).find(({ id, type }) => id === Number(params.id) && type === 'relation'),
    );
    found(reachesTable(site, person.id, field.custom_table_id!));
    const reader = createRowReader(site, person.id);
    const words = search.trim().toLowerCase();
    // Without a row in the request, or without a stored value, nothing counts as linked.
    const linked = site.tables.customRows.get(row ?? '')?.values[field.id] ?? [];

    // An empty search matches every visible row, and a title that the reader may not see is
    // searched as empty text. The list is cut only after sorting: 31 matches give 30 rows and
    // `has_more`.
    const rows = rowsOfTable(site.tables, field.relation_table_id ?? '')
      .filter((each) => !each.trashedAt && each.id !== row && reader.sees(each))
      .filter((each) => each.id === words || (titleSeen(reader, each) ?? '').toLowerCase().includes(words))
      // The input hides rows that are already linked. They come last, so that they do not take the place of others in
      // the limited response.
      .sort((one, other) => Number(linked.includes(one.id)) - Number(linked.includes(other.id)));
    return {
      rows: rows.slice(0, MOST_ROWS).map((each) => ({
        id: each.id,
        title: titleSeen(reader, each),
        disabled: !mayLink(reader, field, each),
      })),
      has_more: rows.length > MOST_ROWS,
    };
  }),

  serve(pickEndpoints.tablePeople, ({ person, params: { id: tableId }, query }, site) => {
    found(reachesTable(site, person.id, tableId));
    return { data: peopleOfTable(site, tableId, query.q) };
  }),
];

/**
 * An empty text matches everyone, so the result is then all people who reach the table.
 */
export function peopleOfTable(site: Site, tableId: string, typed: string): TablePerson[] {
  const words = typed.trim().toLowerCase();
  return site.tables.people
    .all()
    .filter(({ name, email }) => `${name} ${email}`.toLowerCase().includes(words))
    .filter(({ id }) => reachesTable(site, id, tableId))
    .map((each) => ({ id: each.id, name: each.name, email: each.email, avatarUrl: avatarUrlOf(site, each) }));
}
