import { failureOf } from '@velmora/core/http/request-failures';
import { createListeners } from '@velmora/core/async/listeners';
import type { Connectivity, ThisComputer } from '@velmora/core/platform/platform-interfaces';
import { retryWhileNeeded } from '@velmora/core/platform/retry-while-needed';
import type { Timers } from '@velmora/core/time/timers';
import type { OwnerCopy } from '@velmora/core/web/owner-copy/owner-copy';
import type { ReportedThisComputer } from './desktop-this-computer';

export interface KeptThisComputerParts {
  thisComputer: ReportedThisComputer;
  copy: OwnerCopy<string>;
  /** Returns the id of the signed-in person, or null. */
  ownerId(): string | null;
  connectivity: Connectivity;
  timers?: Pick<Timers, 'after'>;
}

/**
 * Returns the computer's id for screens: the stored one at once, however slow the site is, and the site's if none is
 * stored. A stored id is then checked at the site, and `subscribe` tells the new one if it has changed.
 */
export function keptThisComputer(parts: KeptThisComputerParts): ThisComputer {
  const { thisComputer, copy, ownerId, connectivity, timers } = parts;
  const newIds = createListeners<[id: string]>();
  let isChecking = false;

  return {
    async id() {
      const owner = ownerId();
      // The write begins now, so that a later sign-out cancels it.
      const keep = owner === null ? null : copy.beginWrite(owner);
      const kept = owner === null ? null : await copy.read(owner);

      async function readFromSite(): Promise<string> {
        const id = await thisComputer.id();
        if (id !== kept) keep?.(id).catch(() => {});
        return id;
      }
      if (kept === null) return readFromSite();

      async function mustCheckAgain(): Promise<boolean> {
        try {
          const id = await readFromSite();
          if (id !== kept) newIds.tell(id);
        } catch (error) {
          const status = failureOf(error)?.status;
          if (status === undefined || status >= 500) return true;
        }
        isChecking = false;
        return false;
      }
      async function check(): Promise<void> {
        if (await mustCheckAgain()) retryWhileNeeded(connectivity, mustCheckAgain, timers);
      }
      if (!isChecking) {
        isChecking = true;
        void check();
      }
      return kept;
    },
    subscribe: newIds.on,
  };
}
