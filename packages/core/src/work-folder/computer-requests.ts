import { call, type CallOptions } from '../http/endpoint';
import type { HttpClient } from '../http/http-client';
import type { ComputerDescription } from '../platform/computer-description';
import type { RequestAnswer, SignedRequest } from '../platform/signed-request';
import { reportComputerEndpoint, type RequestWire } from './computer-endpoints';

export interface ReportedComputer {
  /** The id that the site gives this Computer. */
  id: string;
  /** In seconds. */
  reportAgainIn?: number | undefined;
}

export async function reportComputer(
  http: HttpClient,
  { key, name, kinds, abilities, browserKinds }: ComputerDescription,
  platform: string,
): Promise<ReportedComputer> {
  const { data } = await call(http, reportComputerEndpoint, {
    body: {
      key,
      name,
      platform,
      kinds: [...kinds],
      abilities: [...abilities],
      browser_kinds: [...browserKinds],
    },
  });
  return { id: data.id, reportAgainIn: data.report_again_in };
}

/** What a page asks the site about the signed requests of one runner. */
export interface RequestCalls {
  /** Returns the ids of the requests that wait for the Computer. */
  waiting(http: HttpClient, computerKey: string): Promise<readonly string[]>;
  /** Returns null when the site no longer hands the request out. */
  take(http: HttpClient, id: string): Promise<SignedRequest | null>;
  answer(http: HttpClient, id: string, answer: RequestAnswer, options?: CallOptions): Promise<unknown>;
}

export function requestCallsOf(wire: RequestWire): RequestCalls {
  return {
    waiting: async (http, key) => (await call(http, wire.waiting, { query: { computer_key: key } })).data,
    take: async (http, id) => (await call(http, wire.take, { params: { id } })).data,
    answer: (http, id, answer, options) =>
      call(http, wire.answer, { params: { id }, body: answer, ...options }),
  };
}
