import type { HttpClient, HttpSendOptions } from '@velmora/core/http/http-client';
import { responseWasLost } from '@velmora/core/http/request-failures';
import { handCalls } from './hand-calls';

/**
 * A client whose requests wait until the test answers them, in any order. `fail` breaks the connection for a moment, so
 * that all repeats of a write fail too.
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
    timers: quickPauses,
  };
  return { http, requests };
}

/** Only requests that are repeated until the connection is back make more pauses than this. */
const MOST_PAUSES_AT_ONCE = 100;
let pausesAtOnce = 0;

/**
 * The pauses between the tries of a write take no time. Its time limit never ends, because a write that the test never
 * answers would then fail during a later test.
 */
export const quickPauses: HttpClient['timers'] = {
  after(ms, work) {
    let isOn = ms < 1000;
    const run = () => {
      if (isOn) work();
    };
    if (pausesAtOnce === 0) setTimeout(() => void (pausesAtOnce = 0));
    // Some writes are repeated until the connection is back, which a chain of microtasks would never let happen.
    if (++pausesAtOnce > MOST_PAUSES_AT_ONCE) setTimeout(run);
    else queueMicrotask(run);
    return () => void (isOn = false);
  },
};

/** Returns a function that tells whether a request is the repeat of one that got no response. */
export function cutLines() {
  const cut = new Set<string>();
  return Object.assign((line: string) => cut.has(line), {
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
