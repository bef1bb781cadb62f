import type { Site } from '../../kit/site';

type ChangedPart = 'rows' | 'fields' | 'views' | 'bodies';

/** Sets the times by which each device notices that it has to read the table again. */
export function markChanged(site: Site, tableId: string, ...parts: ChangedPart[]): void {
  const { custom_table_change_marks: marks } = site.tables;
  const time = site.time();
  const changed = Object.fromEntries(parts.map((part) => [`${part}_changed_at`, time]));
  marks.put({ id: tableId, ...marks.get(tableId), ...changed });
  if (!parts.includes('rows')) return;
  for (const id of tablesThatShow(site, tableId)) marks.put({ id, ...marks.get(id), rows_changed_at: time });
}

/**
 * Sets the times of all changes back by an hour. Otherwise, a page that is opened now would take them for new changes
 * and read the tables again.
 */
export function dateChangesBack({ tables: { custom_table_change_marks: marks }, ago }: Site): void {
  const time = ago(60);
  for (const { id, ...mark } of marks.all())
    marks.patch(id, Object.fromEntries(Object.keys(mark).map((part) => [part, time])));
}

/** Tables that show rows of this one: as linked rows, and through fields that are worked out from them. */
function tablesThatShow({ tables }: Site, tableId: string): Set<string> {
  const showing = new Set<string>();
  const every = tables.customTables.all();
  const add = (shown: string) => {
    for (const { id, fields } of every) {
      const links = fields.some((field) => field.type === 'relation' && field.relation_table_id === shown);
      if (!links || id === tableId || showing.has(id)) continue;
      showing.add(id);
      if (fields.some(({ type }) => type === 'rollup' || type === 'formula')) add(id);
    }
  };
  add(tableId);
  return showing;
}
