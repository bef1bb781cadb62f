/*
 * Defines and sends the read requests for point usage and the price list. The valibot shapes serve
 * twice: the endpoints take them as the expected answers, and the exported types are inferred from
 * them, so a changed shape changes both together. The two readers hand an endpoint to `call` and
 * return its answer, while the list addresses are only prepared here with `listAddress`.
 */
import * as v from 'valibot';
import { call, endpoint, rowsOf } from '../../http/endpoint';
import type { HttpClient } from '../../http/http-client';
import { listAddress } from '../../list-table/list-requests';

// All amounts are in thousandths of a point.

const textOrNull = v.nullish(v.string(), null);

/**
 * The site sends `used_up` itself, so 120 used of a limit of 100 can still come with false.
 */
const standingShape = v.object({
  /** May be higher than the limit, because a request that was started is not stopped. */
  used: v.number(),
  limit: v.number(),
  used_up: v.boolean(),
  starts_again_words: v.string(),
});
const allowanceShape = v.object({
  level: v.object({ label: v.string(), top: v.boolean() }),
  week: standingShape,
  month: standingShape,
});

const partShape = v.object({ label: v.string(), points: v.number() });
/**
 * A missing or null `higher` becomes null and a missing or null `per_picture` becomes an empty
 * list, so readers of a row need no check for undefined.
 */
const priceRowShape = v.object({
  key: v.string(),
  label: v.string(),
  unit: v.string(),
  parts: rowsOf(partShape),
  /** The prices for a prompt with more than `line` tokens. */
  higher: v.nullish(v.object({ line: v.number(), parts: rowsOf(partShape) }), null),
  per_picture: v.nullish(rowsOf(v.object({ quality: v.string(), points: v.number() })), []),
  note: textOrNull,
});
const priceGroupShape = v.object({
  key: v.string(),
  label: v.string(),
  rows: rowsOf(priceRowShape),
  note: textOrNull,
});

export type PointAllowance = v.InferOutput<typeof allowanceShape>;
export type PointStanding = v.InferOutput<typeof standingShape>;
export type PriceGroup = v.InferOutput<typeof priceGroupShape>;
export type PriceRow = v.InferOutput<typeof priceRowShape>;
export type PricePart = v.InferOutput<typeof partShape>;

export const usageEndpoints = {
  allowance: endpoint({ method: 'GET', path: '/settings/api/usage', answer: allowanceShape }),
  prices: endpoint({
    method: 'GET',
    path: '/settings/api/prices',
    answer: v.object({ prices: rowsOf(priceGroupShape) }),
  }),
};

export const AI_SPEND_LIST_ADDRESS = listAddress('/settings/api/ai-spend-calls');
export const RESEARCH_LOOKUP_LIST_ADDRESS = listAddress('/settings/api/research-lookups');

/**
 * Only `json` is required, so a caller can pass any object that has that method.
 */
type Http = Pick<HttpClient, 'json'>;

export const readPointUsage = (http: Http): Promise<PointAllowance> => call(http, usageEndpoints.allowance);

/**
 * Unwraps the `prices` key, so callers get the bare list of groups.
 */
export const readPriceList = async (http: Http): Promise<PriceGroup[]> =>
  (await call(http, usageEndpoints.prices)).prices;
