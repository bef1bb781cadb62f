/*
 * Connects rows to the shared sharing feature: which rows can be shared, how a change is stored
 * and what the shared page shows. Whether a row is public depends on `inherits`: a row that
 * follows its table takes the answer from the table's views, and any other row uses its own flag.
 */
import { ROWS_PATH } from '@velmora/core/custom-data/row/row-endpoints';
import { rowLabel } from '@velmora/core/custom-data/row/row-label';
import { VIEW_KINDS } from '@velmora/core/table-view/view-ref';
import { refusal } from '../../kit/refusal';
import type { Site } from '../../kit/site';
import { htmlOf } from '../../shared/live-body/body-html';
import { defineSharing } from '../../shared/sharing/define-sharing';
import { rowBody } from './row-body';
import { rowRights } from './row-rights';
import type { StoredRow } from './stored-row';

export const rowSharing = defineSharing({
  path: ROWS_PATH,
  pagePath: VIEW_KINDS.map((kind) => `/${kind}-share/:view/data`),
  rights: rowRights,
  publicRight: 'own',
  all: (site) =>
    site.tables.customRows
      .all()
      .flatMap((row) => (row.trashedAt ? [] : { id: row.id, slug: row.slug, isPublic: isPublic(site, row) })),
  write(site, id, change) {
    // Tests whether the key is present, not its value, so even `isPublic: false` is refused for a
    // row that follows its table. A change without that key, such as one of the slug, is still
    // stored.
    if ('isPublic' in change && site.tables.customRows.get(id)!.inherits)
      throw refusal(422, '這筆資料跟著資料表的權限，不能單獨公開。');
    site.tables.customRows.patch(id, change);
  },
  page(site, id) {
    const row = site.tables.customRows.get(id)!;
    const { content } = rowBody.copy(site, id);
    return { title: rowLabel({ ...row, shows_title: true }), html: content ? htmlOf(content) : '' };
  },
});

/** A row that follows its table is public while one of the table's views is. */
export const isPublic = ({ tables }: Site, { inherits, isPublic: own, tableId }: StoredRow): boolean =>
  inherits ? tables.tableViews.all().some((view) => view.tableId === tableId && view.isPublic) : own;
