import { canEditPage } from './tree/page-rights';
import type { SidebarPageRow } from './tree/page-rows';

export const PAGE_SHARE_WORDS = { title: '分享與權限', share: '分享', permission: '權限' } as const;

export const followedPublicNote = (shareRootTitle: string) =>
  `本設定將同步更改「${shareRootTitle}」的公開分享設定`;

export const mayChangePublic = (mayManage: boolean, saving: boolean) => mayManage && !saving;

export const maySavePageSlug = (page: Pick<SidebarPageRow, 'my_role' | 'archived' | 'locked'>) =>
  canEditPage(page) && !page.locked;
