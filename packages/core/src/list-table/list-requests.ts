/*
 * Reads a list from the site and sends the requests that its rows offer. `readList` turns a query
 * into request parameters and checks the answer against the shapes for lists. A refused query also
 * counts as an answer, while other failures reach the caller as errors. `sendRowCall` takes its
 * method and URL from the row itself and matches the method with one of a few declared endpoints.
 */
import * as v from 'valibot';

import { call, callAt, endpoint, numberAsText } from '../http/endpoint';
import type { HttpClient } from '../http/http-client';
import { failureOf } from '../http/request-failures';
import { type ListAnswer, listAnswerShape, listRefusalShape, type RowCall } from './list-answer';
import type { ListQuery } from './list-query';

/** The path from which a list is read, such as "/settings/api/variables". It identifies the list. */
export type ListAddress = `/${string}`;

/**
 * Gives one spelling for each path, since the address identifies the list:
 * "settings/api/variables/" becomes "/settings/api/variables".
 */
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

export const listEndpoint = (address: ListAddress) =>
  endpoint({ method: 'GET', path: address, query: listQueryShape, answer: listAnswerShape });

/** If the site refuses the query, its response still describes the columns and filters, whatever its status is. */
export function readList(
  http: HttpClient,
  address: ListAddress,
  query: ListQuery,
  signal?: AbortSignal,
): Promise<ListAnswer> {
  // An open end of a range is stored as an empty text but passed on as undefined, so that it does
  // not count as a day.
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
  }).catch((error: unknown) => {
    // The spread comes last, so an `outcome` in the body would win over this one. Without a body,
    // `table` is missing, the check fails and the first error is thrown again.
    const refusal = v.safeParse(listRefusalShape, { outcome: 'refusal', ...failureOf(error)?.body });
    if (refusal.success) return refusal.output;
    throw error;
  });
}

/**
 * The path is empty because the URL comes with each Row Call.
 */
const deletionEndpoint = endpoint({ method: 'DELETE', path: '', whenLost: 'again', answer: 'none' });
/** Only the site knows what these requests do, so it is unknown whether they can be repeated. */
const actionEndpoint = <const Method extends 'POST' | 'PUT' | 'PATCH'>(method: Method) =>
  endpoint({ method, path: '', whenLost: 'unsure', answer: 'none' });
const rowCallEndpoints = [
  deletionEndpoint,
  actionEndpoint('POST'),
  actionEndpoint('PUT'),
  actionEndpoint('PATCH'),
];

export async function sendRowCall(http: HttpClient, { method, url }: RowCall): Promise<void> {
  // An action that the screen carries out itself has no method, so the caller must handle it
  // before coming here.
  if (method === null || url === '') throw new RangeError('This Row Call names no request.');

  // The site may write the method in small letters: "delete" finds the `DELETE` endpoint. A method
  // without an endpoint here, such as GET, throws before anything is sent.
  const declared = rowCallEndpoints.find((each) => each.method === method.toUpperCase());
  if (!declared) throw new RangeError(`A Row Call cannot be a ${method}.`);
  await callAt(http, declared, url);
}
