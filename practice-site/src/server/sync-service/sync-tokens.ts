/*
 * Hands out random tokens that stand for a person for five minutes, and looks them up in a map
 * that lives only in memory.
 */
import { randomBytes } from 'node:crypto';

const LIFE_MS = 5 * 60_000;

export interface SyncTokens {
  issue(personId: string): { token: string; endsAt: number };
  check(token: string): { personId: string; endsAt: number } | null;
}

/** The tokens that open the sync service. They are no sign-in: no other address takes them. */
export function createSyncTokens(now: () => number): SyncTokens {
  const issued = new Map<string, { personId: string; endsAt: number }>();

  return {
    issue(personId) {
      // Expired tokens are dropped only here, so `check` has to compare the time itself.
      for (const [token, { endsAt }] of issued) if (endsAt <= now()) issued.delete(token);
      const token = randomBytes(32).toString('base64url');
      const endsAt = now() + LIFE_MS;
      issued.set(token, { personId, endsAt });
      return { token, endsAt };
    },

    check(token) {
      const held = issued.get(token);
      // Refused from `endsAt` on. A check neither uses up nor prolongs the token.
      return held && held.endsAt > now() ? held : null;
    },
  };
}
