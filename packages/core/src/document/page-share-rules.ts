/*
 * Holds the texts, checks and address rule for sharing a page. Sharing can come from another page:
 * `share_root_id` names it, and `shareRootTitleOf` turns that id into a title to show.
 */
import { shownPageTitle } from './page-title';
import { canEditPage } from './tree/page-rights';
import type { SidebarPageRow } from './tree/page-rows';
import { noneWords } from '../async/read';

export const PAGE_SHARE_WORDS = { title: '分享與權限', share: '分享', permission: '權限' } as const;

export const followedPublicNote = (shareRootTitle: string) =>
  `本設定將同步更改「${shareRootTitle}」的公開分享設定`;

export const mayChangePublic = (mayManage: boolean, saving: boolean) => mayManage && !saving;

/**
 * Stricter than `canEditPage`, which refuses viewers and archived pages but lets a locked page
 * through.
 */
export const maySavePageSlug = (page: Pick<SidebarPageRow, 'my_role' | 'archived' | 'locked'>) =>
  canEditPage(page) && !page.locked;

export const PAGE_SHARE_PREFIX = '/document-share/';

/**
 * An empty slug also falls back to the id, because of `||`. A slug "a/b" gives
 * "/document-share/a%2Fb", so it stays one path segment.
 */
export const pageSharePath = (id: string, slug: string | null) =>
  PAGE_SHARE_PREFIX + encodeURIComponent(slug || id);

export const PAGE_EMPTY_NOTE = noneWords('還沒有開放給任何人，只有擁有者能打開。');
export const PAGE_PLACE_NOTE = '擁有者和專案屬於整份文件，變更會套用到它所有的頁面。';

export const followedListLine = (title: string) => `沿用「${shownPageTitle(title)}」的權限清單。`;

/** The title of the page from which this page takes over the setting 公開. Null if it has its own. */
export function shareRootTitleOf(
  pages: readonly Pick<SidebarPageRow, 'id' | 'title'>[],
  page: Pick<SidebarPageRow, 'id' | 'share_root_id'>,
): string | null {
  if (page.share_root_id === page.id) return null;
  const root = pages.find(({ id }) => id === page.share_root_id);
  // The root may be absent from `pages`, so a general word replaces its title.
  return root ? shownPageTitle(root.title) : '上層頁面';
}
