/*
 * Ties the generic follow store to a row's permission fields, as type and as factory.
 */
import type { RowPermissionFields } from '@velmora/core/custom-data/share/row-follow';
import { createFollowStore, type FollowStore } from '../permission/follow-store';

export type RowFollowStore = FollowStore<RowPermissionFields>;

export const createRowFollowStore = createFollowStore<RowPermissionFields>;
