import * as v from 'valibot';
import { rowsOf } from '../../http/endpoint';

// Every `point_charge` is in thousandths of a point.

const totalShape = v.object({ point_charge: v.number(), rounds: v.number() });

const lineShape = v.object({
  id: v.union([v.string(), v.number()]),
  usage: v.fallback(v.optional(v.picklist(['ai', 'api'])), undefined),
  point_charge: v.nullish(v.number(), null),
  status: v.fallback(v.nullable(v.picklist(['settled', 'open', 'truncated', 'abandoned'])), null),
  status_label: v.nullish(v.string(), ''),
  kind_label: v.nullish(v.string(), ''),
  opened_at: v.nullish(v.string(), null),
  model: v.nullish(v.string(), null),
  thinking_level: v.nullish(v.string(), null),
});

/** What a conversation has cost. An older site sends neither `ai_usage` nor `api_usage`. */
export const pointUsageShape = v.object({
  ...totalShape.entries,
  open_rounds: v.nullish(v.number(), 0),
  lines: rowsOf(lineShape),
  ai_usage: v.nullish(totalShape),
  api_usage: v.nullish(totalShape),
});

export type PointUsage = v.InferOutput<typeof pointUsageShape>;
export type PointUsageLine = v.InferOutput<typeof lineShape>;
