import type { HttpClient, HttpSendOptions } from '@velmora/core/http/http-client';
import { handCalls } from './hand-calls';

/** A client whose requests wait until the test answers them, in any order. */
export function handHttp() {
  const requests = handCalls<[path: string, options?: HttpSendOptions], unknown>();
  const http: HttpClient = {
    json: requests,
    send: async (...request) => Response.json((await requests(...request)) ?? null),
  };
  return { http, requests };
}
