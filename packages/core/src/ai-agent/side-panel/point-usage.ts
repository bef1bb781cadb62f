import { EMPTY_CELL, pointsText } from '../../list-table/cell-text';
import type { PointUsage, PointUsageLine } from '../requests/point-usage-shape';
import type { TaskTone } from '../task/task-panel-words';
import { noneWords } from '../../async/read';

export const POINT_USAGE_TITLE = '點數消耗';
export const POINT_USAGE_AI_TITLE = 'AI 用量';
export const POINT_USAGE_API_TITLE = 'API 用量';
export const POINT_USAGE_EMPTY_SENTENCE = noneWords('這段對話還沒有用掉 Velmora 點數。');
export const POINT_USAGE_FAILED_SENTENCE = '無法載入點數消耗。';
export const POINT_USAGE_STALE_SENTENCE = '無法更新點數消耗，下面是上一次讀到的數字。';

export const pointUsageOpenSentence = (openRounds: number) =>
  `其中 ${openRounds} 筆還在進行中，合計可能再增加。`;

export const pointUsageListedSentence = (listed: number, rounds: number) =>
  `只列出最新的 ${listed} 筆，合計包含全部 ${rounds} 筆。`;

/** The colours of the status labels. A settled round has no label. */
export const POINT_USAGE_STATUS_TONES = {
  open: 'blue',
  truncated: 'amber',
  abandoned: 'grey',
} as const satisfies Record<string, TaskTone>;

export interface PointUsageGroup {
  /** "ai" contains the replies of models. "api" contains every other paid call, such as a web search. */
  usage: 'ai' | 'api';
  title: string;
  point_charge: number;
  rounds: number;
  lines: PointUsageLine[];
}

/** Always returns both groups. If the site does not separate them, everything counts as "ai". */
export function pointUsageGroups(usage: PointUsage): PointUsageGroup[] {
  const group = (
    kind: PointUsageGroup['usage'],
    title: string,
    { point_charge, rounds }: Pick<PointUsageGroup, 'point_charge' | 'rounds'>,
  ): PointUsageGroup => ({
    usage: kind,
    title,
    point_charge,
    rounds,
    lines: usage.lines.filter((line) => (line.usage ?? 'ai') === kind),
  });

  return [
    group('ai', POINT_USAGE_AI_TITLE, usage.ai_usage ?? usage),
    group('api', POINT_USAGE_API_TITLE, usage.api_usage ?? { point_charge: 0, rounds: 0 }),
  ];
}

export const pointsWords = (milliPoints: number) => `${pointsText(milliPoints)} 點`;

export function pointUsageLinePoints({ point_charge }: Pick<PointUsageLine, 'point_charge'>): string {
  return point_charge === null ? EMPTY_CELL : pointsWords(point_charge);
}
