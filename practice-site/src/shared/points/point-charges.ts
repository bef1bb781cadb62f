import type { Site } from '../../kit/site';

declare module '../../kit/feature' {
  interface SiteRows {
    pointCharges: PointChargeRow;
  }
}

/** A call to a model or another paid service, for which a person pays in points. */
export interface PointChargeRow {
  id: string;
  personId: string;
  /** The AI conversation that it was made for, if any. */
  conversationId: string | null;
  /** `ai`: a model answered. `api`: every other paid call, such as a search. */
  usage: 'ai' | 'api';
  kindLabel: string;
  status: 'settled' | 'open' | 'truncated' | 'abandoned';
  /** In thousandths of a point. Null while it is not known. */
  charge: number | null;
  model: string | null;
  thinkingLevel: string | null;
  /** This site counts one token for each character. Null where nothing was counted. */
  promptTokens: number | null;
  completionTokens: number | null;
  openedAt: string;
}

export type PointCharge = Pick<PointChargeRow, 'kindLabel' | 'charge'> & Partial<PointChargeRow>;

/**
 * Charges a person. Every feature that costs points calls this, so that 用量 is the sum of what was really charged. By
 * default, a charge is settled and names no conversation and no model.
 */
export const chargePoints = (site: Site, personId: string, charge: PointCharge): PointChargeRow =>
  site.tables.pointCharges.add({
    personId,
    conversationId: null,
    usage: 'api',
    status: 'settled',
    model: null,
    thinkingLevel: null,
    promptTokens: null,
    completionTokens: null,
    openedAt: site.time(),
    ...charge,
  });

export const CHARGE_STATUS_LABELS: Record<PointChargeRow['status'], string> = {
  settled: '已結算',
  open: '進行中',
  truncated: '中途停止',
  abandoned: '沒有回覆',
};
