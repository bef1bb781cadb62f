import { cellText } from '../../list-table/cell-text';

/** The site's summary of the messages that no longer fit into what the agent reads. */
export interface EarlierSummary {
  content: string;
  /** The time of the last message that it covers. */
  coveredUntil: string | null;
}

export const EARLIER_SUMMARY_TITLE = '前文摘要';

export function showsEarlierSummary(summary: EarlierSummary | null): boolean {
  return Boolean(summary?.content.trim());
}

export function earlierSummaryCoverageSentence(coveredUntil: string | null): string {
  return `涵蓋到 ${cellText('datetime', coveredUntil)} 為止的訊息`;
}
