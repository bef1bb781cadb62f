import { SITE_KEY_PATH } from '@velmora/core/platform/signed-request';

/** The site's time. A computer's own clock may be minutes wrong, and a request then seems to be over, or never is. */
export interface SiteClock {
  /** Milliseconds since the epoch. */
  now(): Promise<number>;
}

export interface SiteClockParts {
  fetch: typeof fetch;
  siteAddress: string;
  /** The computer's clock, which somebody may set. */
  now?(): number;
  /** Milliseconds since any moment, by a clock that nobody sets. It may stand still while the computer sleeps. */
  steadyNow?(): number;
}

interface Reading {
  /** How far the site is ahead of the computer. */
  aheadMs: number;
  now: number;
  steadyNow: number;
}

const HELD_MS = 3_600_000;
/** The two clocks of the computer part by more than this when one was set, or has slept. */
const JUMP_MS = 1000;
const READ_MS = 5000;

export function createSiteClock(parts: SiteClockParts): SiteClock {
  const { fetch: send, siteAddress, now = Date.now, steadyNow = () => performance.now() } = parts;
  let held: Reading | undefined;
  let reading: Promise<void> | undefined;

  function isHeld(): boolean {
    if (!held) return false;
    const passed = steadyNow() - held.steadyNow;
    return passed < HELD_MS && Math.abs(now() - held.now - passed) < JUMP_MS;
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
      if (!isHeld()) {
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
  // The header leaves out the part of the second. A cache on the way tells how long it has kept the response.
  return Number.isNaN(date) ? null : date + 500 + (Number(headers.get('age')) || 0) * 1000;
}
