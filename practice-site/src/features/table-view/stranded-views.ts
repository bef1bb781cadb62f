import type { StrandedViews } from '@velmora/core/permission/stranded-views';
import { VIEW_WORDS } from '@velmora/core/table-view/view-words';
import { refusal } from '../../kit/refusal';
import type { Site } from '../../kit/site';
import { mayOpenView, viewsOfTable } from '../custom-table/table-answer';
import { tableRights } from '../custom-table/table-rights';
import { removeView } from './make-view';

/**
 * Deletes the views whose owners no longer hold any word on the table. Refuses the change that stranded them until
 * the person has agreed.
 */
export function settleStrandedViews(site: Site, personId: string, tableId: string, hasAgreed: boolean): void {
  const stranded = viewsOfTable(site, tableId).filter(
    ({ ownerId }) => !tableRights.may(site, ownerId, tableId, 'view'),
  );
  if (stranded.length === 0) return;
  if (hasAgreed) return stranded.forEach(({ id }) => removeView(site, id));

  const seen = stranded.filter((view) => mayOpenView(site, personId, view));
  const stranded_views: StrandedViews = {
    named: seen.map(({ kind, name }) => ({ kind, kind_label: VIEW_WORDS[kind], name })),
    unseen_count: stranded.length - seen.length,
  };
  throw refusal(422, '這項變更會刪除視圖。', { stranded_views });
}
