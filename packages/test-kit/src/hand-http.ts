import type { HttpClient, HttpSendOptions } from '@velmora/core/http/http-client';
import { responseWasLost } from '@velmora/core/http/request-failures';
import { handCalls } from './hand-calls';
import { createHandTimers } from './hand-timers';

/**
 * A client whose requests wait until the test answers them, in any order. `fail` breaks the connection for a moment, so
 * that the immediate repeat of a write fails too.
 */
export function handHttp() {
  const requests = handCalls<[path: string, options?: HttpSendOptions], unknown>();
  const isCut = cutLines();
  const json: HttpClient['json'] = (path, options = {}) => {
    const { method = 'GET' } = options;
    if (method === 'GET') return requests(path, options);
    const line = `${method} ${path}`;
    if (isCut(line)) return Promise.reject(new TypeError('Failed to fetch'));
    return isCut.after(line, requests(path, options));
  };
  const http: HttpClient = {
    json,
    send: async (...request) => Response.json((await json(...request)) ?? null),
    // With real timers, a write that the test never answers would fail during a later test.
    timers: createHandTimers(),
  };
  return { http, requests };
}

/** Returns a function that tells whether a request is the immediate repeat of one that got no response. */
export function cutLines() {
  const cut = new Set<string>();
  return Object.assign((line: string) => cut.delete(line), {
    after<Answer>(line: string, answer: Promise<Answer>): Promise<Answer> {
      answer.catch((error: unknown) => {
        if (!responseWasLost(error)) return;
        cut.add(line);
        setTimeout(() => cut.delete(line));
      });
      return answer;
    },
  });
}
