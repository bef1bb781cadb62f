import { SITE_KEY_PATH } from '@velmora/core/platform/signed-request';

/**
 * Tells the site's time. A computer's own clock may be minutes wrong, and requests would then expire too early or too
 * late.
 */
export interface SiteClock {
  /** Milliseconds since the epoch. */
  now(): Promise<number>;
}

export interface SiteClockParts {
  fetch: typeof fetch;
  siteAddress: string;
  /** Returns the time of the computer's clock, which somebody may change. */
  now?(): number;
  /**
   * Returns the milliseconds since any fixed moment, by a clock that nobody can change. It may stop while the
   * computer sleeps.
   */
  steadyNow?(): number;
}

interface Reading {
  /** The difference between the site's time and the computer's, positive if the site is ahead. */
  aheadMs: number;
  now: number;
  steadyNow: number;
}

/** After this time, the site's time is read again. */
const READ_AGAIN_MS = 3_600_000;
/** If the computer's two clocks differ by more than this, the time was changed or the computer has slept. */
const JUMP_MS = 1000;
/** Ends a read that hangs, because each check of a request waits for it. */
const READ_MS = 30_000;

export function createSiteClock(parts: SiteClockParts): SiteClock {
  const { fetch: send, siteAddress, now = Date.now, steadyNow = () => performance.now() } = parts;
  let held: Reading | undefined;
  let reading: Promise<void> | undefined;

  function isStillValid(): boolean {
    if (!held) return false;
    const passed = steadyNow() - held.steadyNow;
    return passed < READ_AGAIN_MS && Math.abs(now() - held.now - passed) < JUMP_MS;
  }

  async function read(): Promise<void> {
    const sentAt = now();
    const response = await send(siteAddress + SITE_KEY_PATH, {
      headers: { 'Cache-Control': 'no-cache' },
      signal: AbortSignal.timeout(READ_MS),
    });
    const siteNow = timeOf(response.headers);
    if (siteNow === null) return;
    held = { aheadMs: siteNow - (sentAt + now()) / 2, now: now(), steadyNow: steadyNow() };
  }

  return {
    async now() {
      if (!isStillValid()) {
        reading ??= read()
          .catch((error: unknown) => console.warn("[SiteClock] the site's time was not read", error))
          .finally(() => (reading = undefined));
        await reading;
      }
      return now() + (held?.aheadMs ?? 0);
    },
  };
}

function timeOf(headers: Headers): number | null {
  const date = Date.parse(headers.get('date') ?? '');
  // The header has only whole seconds, and the site's time is half a second later on average. If a cache sent the
  // response, `age` is the number of seconds for which it has stored the response.
  return Number.isNaN(date) ? null : date + 500 + (Number(headers.get('age')) || 0) * 1000;
}
