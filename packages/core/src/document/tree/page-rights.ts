import type { PageRole, SidebarPageRow } from './page-rows';

// The site checks every permission. These rules only hide controls whose requests it would refuse.

export const PERMISSION_READERS: readonly PageRole[] = ['owner', 'manage', 'edit'];

export const canEditPage = (page: Pick<SidebarPageRow, 'my_role' | 'archived'>) =>
  page.my_role !== 'view' && !page.archived;

export const canManagePage = (page: Pick<SidebarPageRow, 'my_role'>) => page.my_role === 'owner';

export const canDeletePage = (page: Pick<SidebarPageRow, 'can_delete'>) => page.can_delete;

export const mayTakeChild = canEditPage;
