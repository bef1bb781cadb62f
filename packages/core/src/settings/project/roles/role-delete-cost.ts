/*
 * Turns the cost of deleting a role into the texts of the confirmation, and decides whether the
 * request must also agree to the deletion of views.
 */
import { strandsAnyView } from '../../../permission/stranded-views';
import type { RoleDeleteCost } from './role-requests';

const COST_WORDS = {
  members: '位成員持有這個角色',
  shareables: '個項目把權限給了這個角色',
  chat_channels: '個聊天頻道用這個角色決定要通知誰',
};
/**
 * Sets the order of the lines. A key added here also needs a text in COST_WORDS and a count in the
 * cost.
 */
const COST_KEYS = ['members', 'shareables', 'chat_channels'] as const;

export interface RoleDeleteCostLine {
  key: (typeof COST_KEYS)[number];
  text: string;
}

/**
 * With 2 members, 0 shareables and 1 chat channel, two lines result.
 */
export const roleDeleteCostLines = (cost: RoleDeleteCost): RoleDeleteCostLine[] =>
  COST_KEYS.filter((key) => cost[key] > 0).map((key) => ({ key, text: `${cost[key]} ${COST_WORDS[key]}` }));

export const roleDeleteStrandsViews = (cost: RoleDeleteCost): boolean => strandsAnyView(cost.stranded_views);

/**
 * Whether to confirm the deletion of views in the same request. The person has already read that they will be deleted.
 */
export const roleDeleteSendsAnswer = (cost: RoleDeleteCost | null): boolean =>
  cost !== null && roleDeleteStrandsViews(cost);

export const roleDeleteVerdict = (cost: RoleDeleteCost): string =>
  roleDeleteCostLines(cost).length > 0 || roleDeleteStrandsViews(cost)
    ? '刪除後，這些人就失去這個角色帶來的權限，而且不能復原。'
    : '沒有人持有這個角色，可以安心刪除。';

export const roleDeleteTitle = (name: string): string => `要刪除「${name}」嗎？`;
