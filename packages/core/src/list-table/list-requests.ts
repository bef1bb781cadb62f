import * as v from 'valibot';

import { call, callAt, endpoint, numberAsText } from '../http/endpoint';
import type { HttpClient } from '../http/http-client';
import { type ListAnswer, listAnswerShape, type RowCall } from './list-answer';
import type { ListQuery } from './list-query';

/** A list is named by the site path that it is read from, such as "/settings/api/variables". */
export type ListAddress = `/${string}`;

export function listAddress(path: string): ListAddress {
  return `/${path.replace(/^\/+|\/+$/g, '')}`;
}

const day = v.optional(v.string());

const listQueryShape = v.object({
  filter: v.optional(v.record(v.string(), v.union([v.string(), v.object({ from: day, to: day })]))),
  search: v.optional(v.string()),
  sort: v.optional(v.string()),
  page: v.optional(numberAsText),
});

/** A query that the site refuses is a 200 too, because its answer still carries the plan. */
export const listEndpoint = (address: ListAddress) =>
  endpoint({ method: 'GET', path: address, query: listQueryShape, answer: listAnswerShape });

export function readList(
  http: HttpClient,
  address: ListAddress,
  query: ListQuery,
  signal?: AbortSignal,
): Promise<ListAnswer> {
  const filters = Object.entries(query.filters).map(
    ([key, value]) =>
      [
        key,
        typeof value === 'string' ? value : { from: value.from || undefined, to: value.to || undefined },
      ] as const,
  );

  return call(http, listEndpoint(address), {
    query: {
      filter: Object.fromEntries(filters),
      search: query.search.trim() || undefined,
      sort: query.sort ?? undefined,
      page: query.page > 1 ? query.page : undefined,
    },
    signal,
  });
}

const deletion = endpoint({ method: 'DELETE', path: '', whenLost: 'again', answer: 'none' });
/** The site names the act, so nobody knows here whether it may be done twice. */
const act = <const Method extends 'POST' | 'PUT' | 'PATCH'>(method: Method) =>
  endpoint({ method, path: '', whenLost: 'unsure', answer: 'none' });
const ACTS = [deletion, act('POST'), act('PUT'), act('PATCH')];

export async function sendRowCall(http: HttpClient, { method, url }: RowCall): Promise<void> {
  if (method === null || url === '') throw new RangeError('This Row Call names no request.');

  const act = ACTS.find((each) => each.method === method.toUpperCase());
  if (!act) throw new RangeError(`A Row Call cannot be a ${method}.`);
  await callAt(http, act, sitePathOf(url));
}

/** A request carries the person's token, so only the path of a row's address is used: it stays on the site. */
export function sitePathOf(url: string): string {
  const { pathname, search } = new URL(url, 'https://site.invalid');
  return listAddress(pathname) + search;
}
