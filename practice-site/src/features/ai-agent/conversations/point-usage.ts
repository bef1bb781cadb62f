import type { PointUsage } from '@velmora/core/ai-agent/requests/point-usage-shape';
import type { SiteTables } from '../../../kit/feature';
import type { Site } from '../../../kit/site';
import type { PointRoundRow } from '../rows';

const MOST_LINES = 50;

const STATUS_LABELS: Record<PointRoundRow['status'], string> = {
  settled: '已結算',
  open: '進行中',
  truncated: '中途停止',
  abandoned: '沒有回覆',
};

/** Books a round to a conversation. Unless it says otherwise, it is a settled call of no model. */
export function bookRound(
  site: Site,
  conversationId: string,
  round: Pick<PointRoundRow, 'kindLabel' | 'charge'> & Partial<PointRoundRow>,
): PointRoundRow {
  return site.tables.aiPointRounds.add({
    personId: site.tables.ai_conversations.get(conversationId)?.creator_id ?? '',
    conversationId,
    usage: 'api',
    status: 'settled',
    model: null,
    thinkingLevel: null,
    openedAt: site.time(),
    ...round,
  });
}

/** What a reply of so many characters costs, in thousandths of a point. */
export const chargeOfReply = (characters: number) => 200 + characters * 2;

export function pointUsageOf(tables: SiteTables, conversationId: string): PointUsage {
  const rounds = tables.aiPointRounds
    .where({ conversationId })
    .sort((one, other) => other.openedAt.localeCompare(one.openedAt));
  return {
    ...totalOf(rounds),
    open_rounds: rounds.filter(({ status }) => status === 'open').length,
    ai_usage: totalOf(rounds.filter(({ usage }) => usage === 'ai')),
    api_usage: totalOf(rounds.filter(({ usage }) => usage === 'api')),
    lines: rounds.slice(0, MOST_LINES).map((round) => ({
      id: round.id,
      usage: round.usage,
      point_charge: round.charge,
      status: round.status,
      status_label: STATUS_LABELS[round.status],
      kind_label: round.kindLabel,
      opened_at: round.openedAt,
      model: round.model,
      thinking_level: round.thinkingLevel,
    })),
  };
}

const totalOf = (rounds: PointRoundRow[]) => ({
  point_charge: rounds.reduce((sum, { charge }) => sum + (charge ?? 0), 0),
  rounds: rounds.length,
});
