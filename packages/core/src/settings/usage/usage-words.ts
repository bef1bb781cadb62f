import { pointsText } from '../../list-table/cell-text';
import { usedShareBarOf } from '../used-share-bar';
import type { PointAllowance, PointStanding } from './usage-requests';

export const USAGE_LOADING = '載入中…';
export const POINT_USAGE_LOAD_FAILED = '用量總覽載入失敗，請重新整理再試一次。';
export const CURRENT_PLAN_LABEL = '目前方案：';

/** The page of the site on which people change their plan. */
export const SUBSCRIPTION_PATH = '/subscription';

export const planLinkWords = ({ top }: PointAllowance['level']): string => (top ? '管理方案' : '升級方案');

export interface UsageBar {
  key: 'week' | 'month';
  title: string;
  numbers: string;
  /** Says when the counting starts again from zero. */
  again: string;
  /** From 0 to 100, not rounded. */
  percent: number;
  /** Whether the limit is reached. Only the site decides that. */
  full: boolean;
}

export const barsOf = ({ week, month }: Pick<PointAllowance, 'week' | 'month'>): UsageBar[] => [
  barOf('week', '本週', week),
  barOf('month', '本月', month),
];

const barOf = (
  key: UsageBar['key'],
  title: string,
  { used, limit, ...standing }: PointStanding,
): UsageBar => ({
  key,
  title,
  numbers: `${pointsText(used)} / ${pointsText(limit)} 點`,
  again: `${standing.starts_again_words} 重新計算`,
  percent: usedShareBarOf(used, limit).percent,
  full: standing.used_up,
});
