import type { HttpClient } from '@velmora/core/http/http-client';
import { systemTimers, type Timers } from '@velmora/core/time/timers';

/** What a screen of views waits for. Other requests may be open for minutes, until the site has something to tell. */
const SCREEN_PATHS = '/custom-data/api/';
/** A request that never ends must not cost the copies. */
const MOST_WAIT_MS = 20_000;

/**
 * Two clients of one site. What `after` asks for waits until no table or view that was asked for through `first` is under
 * way, so that a copy for later never takes the site's time from the view that somebody is waiting for.
 */
export function afterOtherReads(
  http: HttpClient,
  timers: Pick<Timers, 'after'> = systemTimers,
): { first: HttpClient; after: HttpClient } {
  let underWay = 0;
  const waiting = new Set<() => void>();

  const quiet = () =>
    new Promise<void>((resolve) => {
      if (underWay === 0) return resolve();
      const go = () => {
        waiting.delete(go);
        takeBack();
        resolve();
      };
      const takeBack = timers.after(MOST_WAIT_MS, go);
      waiting.add(go);
    });

  return {
    first: {
      ...http,
      async json(...request) {
        if (!request[0].startsWith(SCREEN_PATHS)) return http.json(...request);
        underWay += 1;
        try {
          return await http.json(...request);
        } finally {
          underWay -= 1;
          if (underWay === 0) for (const go of [...waiting]) go();
        }
      },
    },
    after: {
      ...http,
      async json(...request) {
        await quiet();
        return http.json(...request);
      },
    },
  };
}
