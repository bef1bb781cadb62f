import { flagOf, parsePageSettings } from '@velmora/core/document/tree/page-settings';
import type { SyncedRow } from '../../kit/feature';
import type { Site } from '../../kit/site';
import type { Belonging } from '../../shared/permission/grantees';

export type PageRow = SyncedRow<'document_pages'>;

export const pageOf = ({ tables }: Site, id: string) => tables.document_pages.get(id)!;

/** Every page of a tree has the owner and the place of its root. */
export const belongingOf = (page: PageRow): Belonging => ({
  ownerId: page.owner_id ?? '',
  projectId: page.project_id ?? null,
});

/** The page whose Grant List and 公開 count for this one. */
export const shareRootIdOf = (page: PageRow) => page.share_root_id ?? page.id;

export const isLive = (page: PageRow) => !page.deleted_at && !page.archived_at;

export const settingsOf = (page: PageRow) => parsePageSettings(page.settings ?? null) ?? {};

/** The key in a copy's `settings` under which its remap is stored. */
export const REMAP_KEY = 'duplicate_remap';

export const isLocked = (page: PageRow) => flagOf(settingsOf(page), 'locked');

/** The `settings` column with some keys changed. A key given as undefined is taken out. */
export const settingsWith = (page: PageRow, change: Record<string, unknown>) =>
  JSON.stringify({ ...settingsOf(page), ...change });

/** The edit time of a page is stored in whole seconds, so two edits may have the same one. */
export const toTheSecond = (time: string) => time.replace(/\.\d+Z$/, 'Z');

/** Changes a page and its edit time. Returns the new time under the key that it has in a response. */
export function editPage(site: Site, id: string, change: Partial<PageRow> = {}) {
  const updated_at = toTheSecond(site.time());
  site.tables.document_pages.patch(id, { ...change, updated_at });
  return { updated_at };
}
