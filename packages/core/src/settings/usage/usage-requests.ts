import * as v from 'valibot';
import { call, endpoint, rowsOf } from '../../http/endpoint';
import type { HttpClient } from '../../http/http-client';
import { listAddress } from '../../list-table/list-requests';

// All amounts are in thousandths of a point.

const textOrNull = v.nullish(v.string(), null);

const standing = v.object({
  /** May be higher than the limit, because a request that was started is not stopped. */
  used: v.number(),
  limit: v.number(),
  used_up: v.boolean(),
  starts_again_words: v.string(),
});
const allowance = v.object({
  level: v.object({ label: v.string(), top: v.boolean() }),
  week: standing,
  month: standing,
});

const part = v.object({ label: v.string(), points: v.number() });
const priceRow = v.object({
  key: v.string(),
  label: v.string(),
  unit: v.string(),
  parts: rowsOf(part),
  /** The prices for a prompt with more than `line` tokens. */
  higher: v.nullish(v.object({ line: v.number(), parts: rowsOf(part) }), null),
  per_picture: v.nullish(rowsOf(v.object({ quality: v.string(), points: v.number() })), []),
  note: textOrNull,
});
const priceGroup = v.object({ key: v.string(), label: v.string(), rows: rowsOf(priceRow), note: textOrNull });

export type PointAllowance = v.InferOutput<typeof allowance>;
export type PointStanding = v.InferOutput<typeof standing>;
export type PriceGroup = v.InferOutput<typeof priceGroup>;
export type PriceRow = v.InferOutput<typeof priceRow>;
export type PricePart = v.InferOutput<typeof part>;

export const usageEndpoints = {
  allowance: endpoint({ method: 'GET', path: '/settings/api/usage', answer: allowance }),
  prices: endpoint({
    method: 'GET',
    path: '/settings/api/prices',
    answer: v.object({ prices: rowsOf(priceGroup) }),
  }),
};

export const AI_SPEND_LIST_ADDRESS = listAddress('/settings/api/ai-spend-calls');
export const RESEARCH_LOOKUP_LIST_ADDRESS = listAddress('/settings/api/research-lookups');

type Http = Pick<HttpClient, 'json'>;

export const readPointUsage = (http: Http): Promise<PointAllowance> => call(http, usageEndpoints.allowance);

export const readPriceList = async (http: Http): Promise<PriceGroup[]> =>
  (await call(http, usageEndpoints.prices)).prices;
