import { call, type CallOptions } from '../http/endpoint';
import type { HttpClient } from '../http/http-client';
import type { ComputerDescription } from '../platform/computer-description';
import type { RequestAnswer, SignedRequest } from '../platform/signed-request';
import { reportComputerEndpoint, type RequestEndpoints } from './computer-endpoints';

export interface ReportedComputer {
  /** The id that the site has given to this computer. */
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

/** The requests to the site for one type of signed request. */
export interface RequestCalls {
  /** Returns the ids of the requests that are waiting for this computer. */
  waiting(http: HttpClient, computerKey: string): Promise<readonly string[]>;
  /** Returns null if the site no longer offers the request. */
  take(http: HttpClient, id: string): Promise<SignedRequest | null>;
  answer(http: HttpClient, id: string, answer: RequestAnswer, options?: CallOptions): Promise<unknown>;
}

export function requestCallsOf(endpoints: RequestEndpoints): RequestCalls {
  return {
    waiting: async (http, key) =>
      (await call(http, endpoints.waiting, { query: { computer_key: key } })).data,
    take: async (http, id) => (await call(http, endpoints.take, { params: { id } })).data,
    answer: (http, id, answer, options) =>
      call(http, endpoints.answer, { params: { id }, body: answer, ...options }),
  };
}
