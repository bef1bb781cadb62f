/*
 * Charges points to the person who created a conversation, and sums up what a conversation has
 * cost so far. Both go through the shared point-charge rows, linked by `conversationId`: charging
 * passes that id along, and the report reads back the rows that carry it.
 */
import type { PointUsage } from '@velmora/core/ai-agent/requests/point-usage-shape';
import type { SiteTables } from '../../../kit/feature';
import type { Site } from '../../../kit/site';
import {
  CHARGE_STATUS_LABELS,
  chargePoints,
  type PointCharge,
  type PointChargeRow,
} from '../../../shared/points/point-charges';

const MOST_LINES = 50;

/** Charges the person who started the conversation for one call to a model or another paid service. */
export const chargeConversation = (site: Site, conversationId: string, charge: PointCharge): PointChargeRow =>
  chargePoints(site, site.tables.ai_conversations.get(conversationId)?.creator_id ?? '', {
    conversationId,
    ...charge,
  });

/**
 * The totals count all charges of the conversation, but `lines` holds just the newest 50, so the
 * lines may add up to less than `point_charge`.
 */
export function pointUsageOf(tables: SiteTables, conversationId: string): PointUsage {
  const rounds = tables.pointCharges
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
      status_label: CHARGE_STATUS_LABELS[round.status],
      kind_label: round.kindLabel,
      opened_at: round.openedAt,
      model: round.model,
      thinking_level: round.thinkingLevel,
    })),
  };
}

/**
 * A charge without a number adds 0 points but still counts as a round: charges of 3, null and 2
 * give 5 points in 3 rounds.
 */
const totalOf = (rounds: PointChargeRow[]) => ({
  point_charge: rounds.reduce((sum, { charge }) => sum + (charge ?? 0), 0),
  rounds: rounds.length,
});
