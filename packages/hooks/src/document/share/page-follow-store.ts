/*
 * Fixes the shared follow store to the permission fields of a page, without adding behaviour.
 */
import type { PagePermissionFields } from '@velmora/core/document/page-permission-fields';
import { createFollowStore, type FollowStore } from '../../permission/follow-store';

export type PageFollowStore = FollowStore<PagePermissionFields>;

export const createPageFollowStore = createFollowStore<PagePermissionFields>;
