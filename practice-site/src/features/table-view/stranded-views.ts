import type { StrandedViews } from '@velmora/core/permission/stranded-views';
import { VIEW_WORDS } from '@velmora/core/table-view/view-kind-words';
import { refusal } from '../../kit/refusal';
import type { Site } from '../../kit/site';
import { mayOpenView, viewsOfTable } from '../custom-table/table-answer';
import { tableRights } from '../custom-table/table-rights';
import { removeView } from './make-view';
import type { StoredView } from './stored-view';

/**
 * Must be called after a change of rights. If the owner of a view no longer has any right on its table, the view is
 * deleted. Without the person's consent to that, the change is refused.
 */
export function deleteStrandedViews(site: Site, personId: string, tableId: string, hasAgreed: boolean): void {
  settle(site, (view) => mayOpenView(site, personId, view), strandedIn(site, [tableId]), hasAgreed);
}

type IsSeen = (view: StoredView) => boolean;

/** Like `deleteStrandedViews`, for a change that concerns every table of a project. */
export function deleteStrandedViewsInProject(
  site: Site,
  isSeen: IsSeen,
  projectId: string,
  hasAgreed: boolean,
): void {
  settle(site, isSeen, strandedInProject(site, projectId), hasAgreed);
}

/**
 * Returns the test for the views that the person can see now. Call it before the change, after which they may no longer
 * see some of them.
 */
export function viewsSeenIn(site: Site, personId: string, projectId: string): IsSeen {
  const seen = tableIdsOf(site, projectId)
    .flatMap((tableId) => viewsOfTable(site, tableId))
    .filter((view) => mayOpenView(site, personId, view))
    .map(({ id }) => id);
  return ({ id }) => seen.includes(id);
}

export const strandedInProject = (site: Site, projectId: string): StoredView[] =>
  strandedIn(site, tableIdsOf(site, projectId));

export function describeStranded(isSeen: IsSeen, stranded: StoredView[]): StrandedViews {
  const seen = stranded.filter(isSeen);
  return {
    named: seen.map(({ kind, name }) => ({ kind, kind_label: VIEW_WORDS[kind], name })),
    unseen_count: stranded.length - seen.length,
  };
}

const tableIdsOf = (site: Site, projectId: string): string[] =>
  site.tables.customTables.where({ projectId }).map(({ id }) => id);

const strandedIn = (site: Site, tableIds: string[]): StoredView[] =>
  tableIds.flatMap((tableId) =>
    viewsOfTable(site, tableId).filter(({ ownerId }) => !tableRights.may(site, ownerId, tableId, 'view')),
  );

function settle(site: Site, isSeen: IsSeen, stranded: StoredView[], hasAgreed: boolean): void {
  if (stranded.length === 0) return;
  if (hasAgreed) return stranded.forEach(({ id }) => removeView(site, id));
  throw refusal(422, '這項變更會刪除視圖。', { stranded_views: describeStranded(isSeen, stranded) });
}
