import type { Site } from '../../kit/site';

type Way = 'rows' | 'fields' | 'views' | 'bodies';

/** Moves the marks by which every device learns that it has to read a table again. */
export function markChanged(site: Site, tableId: string, ...ways: Way[]): void {
  const { custom_table_change_marks: marks } = site.tables;
  const time = site.time();
  const changed = Object.fromEntries(ways.map((way) => [`${way}_changed_at`, time]));
  marks.put({ id: tableId, ...marks.get(tableId), ...changed });
}
