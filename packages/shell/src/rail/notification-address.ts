import { TRANSFER_TAB, viewSettingPath } from '@velmora/core/table-view/view-setting-path';
import { notificationLinkOf } from '@velmora/core/web/notification/notification-links';
import type { NotificationDestination } from '@velmora/core/web/notification/notification-requests';

const ON_TRANSFER = new URLSearchParams({ tab: TRANSFER_TAB }).toString();

/**
 * A notification about an import leads to the settings of the view in which the import was started, because the
 * imported rows are counted there.
 */
const viewOfAnImport = ({ app, view_id: viewId }: NotificationDestination): string | null =>
  typeof viewId === 'string' ? `${viewSettingPath(app, viewId)}?${ON_TRANSFER}` : null;

const OPENS = new Map<string, (go: NotificationDestination) => string | null>([
  ['board', viewOfAnImport],
  ['calendar', viewOfAnImport],
  ['dataset', viewOfAnImport],
  ['link', notificationLinkOf],
]);

/** Returns the address to which a notification leads. Null for kinds that this build does not know. */
export function addressOf(go: NotificationDestination | null): string | null {
  return (go && OPENS.get(go.app)?.(go)) ?? null;
}
