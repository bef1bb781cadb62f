import * as v from 'valibot';
import type { ListPage } from '../../list-table/list-answer';
import { pointsText } from '../../list-table/cell-text';

/** A total of what the person has used. */
export interface UsageFigure {
  label: string;
  value: string;
  note?: string;
}

type Summary = NonNullable<ListPage['summary']>;

const count = v.fallback(v.number(), 0);
const aiSummaryShape = v.object({
  rounds: count,
  prompt_tokens: count,
  /** The number of uses (`rounds`) for which the site does not know the count above. */
  prompt_gap: count,
  completion_tokens: count,
  completion_gap: count,
  point_charge: count,
  /** The number of uses whose points are not known yet. */
  point_open: count,
});
const lookupSummaryShape = v.object({ lookups: count, point_charge: count, open: count });

/** The totals include all rows that match the filters, not only those on the current page. */
export function aiSpendFigures(summary: Summary): UsageFigure[] {
  const sum = v.parse(aiSummaryShape, summary);
  return [
    { label: '使用次數', value: counted(sum.rounds) },
    { label: '提問字數合計', value: counted(sum.prompt_tokens), ...gapNote(sum.prompt_gap) },
    { label: '回答字數合計', value: counted(sum.completion_tokens), ...gapNote(sum.completion_gap) },
    {
      label: '消耗點數合計',
      value: pointsText(sum.point_charge),
      note: sum.point_open === 0 ? '每一回合都算進去了' : `有 ${sum.point_open} 回合還沒算完`,
    },
  ];
}

export function researchLookupFigures(summary: Summary): UsageFigure[] {
  const { lookups, point_charge: charge, open } = v.parse(lookupSummaryShape, summary);
  return [
    { label: '查詢次數', value: counted(lookups) },
    {
      label: '消耗點數合計',
      value: pointsText(charge),
      note: open === 0 ? '每一筆都算進去了' : `有 ${open} 筆還沒算完`,
    },
  ];
}

const counted = (number: number) => number.toLocaleString();

const gapNote = (rounds: number) => (rounds > 0 ? { note: `有 ${rounds} 回合沒有數字` } : {});
