import type { HttpClient } from '@velmora/core/http/http-client';
import { systemTimers, type Timers } from '@velmora/core/time/timers';

/** Only requests below this path count. Others may stay open for minutes, until the site has something to report. */
const SCREEN_PATHS = '/custom-data/api/';
/** The maximum wait, so that views are still stored if another request never ends. */
const MOST_WAIT_MS = 20_000;

/**
 * Returns two clients for the same site. A request through `forCopies` waits until no table or view is being read
 * through `forScreens`. So reading a view for offline use hardly delays the view for which the person is waiting.
 */
export function afterOtherReads(
  http: HttpClient,
  timers: Pick<Timers, 'after'> = systemTimers,
): { forScreens: HttpClient; forCopies: HttpClient } {
  let underWay = 0;
  const waiting = new Set<() => void>();

  const whenIdle = () =>
    new Promise<void>((resolve) => {
      if (underWay === 0) return resolve();
      const go = () => {
        waiting.delete(go);
        cancelTimer();
        resolve();
      };
      const cancelTimer = timers.after(MOST_WAIT_MS, go);
      waiting.add(go);
    });

  return {
    forScreens: {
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
    forCopies: {
      ...http,
      async json(...request) {
        await whenIdle();
        return http.json(...request);
      },
    },
  };
}
