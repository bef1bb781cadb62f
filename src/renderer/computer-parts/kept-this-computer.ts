import { failureOf } from '@velmora/core/http/request-failures';
import { createListeners } from '@velmora/core/async/listeners';
import type { Connectivity, ThisComputer } from '@velmora/core/platform/platform-interfaces';
import { retryWhileNeeded } from '@velmora/core/platform/retry-while-needed';
import type { Timers } from '@velmora/core/time/timers';
import { loadWithOwnerCopy } from '@velmora/core/web/owner-copy/load-with-owner-copy';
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
 * Returns the computer's id for screens: the site's response, or the stored id while there is no connection. A stored
 * id is checked as soon as the site responds.
 */
export function keptThisComputer(parts: KeptThisComputerParts): ThisComputer {
  const { thisComputer, ownerId, connectivity, timers } = parts;
  const copy = writtenIfChanged(parts.copy);
  const newIds = createListeners<[id: string]>();
  let lastId: string | null = null;
  let stopRenewal: (() => void) | null = null;

  function endRenewal(): void {
    stopRenewal?.();
    stopRenewal = null;
  }

  function startRenewal(): () => void {
    const owner = ownerId();
    // The write begins now, so that a later sign-out cancels it.
    const keep = owner === null ? null : copy.beginWrite(owner);

    async function renew(): Promise<void> {
      const id = await thisComputer.id();
      keep?.(id).catch(() => {});
      const isNew = id !== lastId;
      lastId = id;
      if (isNew) newIds.tell(id);
    }

    async function isStillNeededAfterTrying(): Promise<boolean> {
      try {
        await renew();
      } catch (error) {
        const status = failureOf(error)?.status;
        if (status === undefined || status >= 500) return true;
      }
      endRenewal();
      return false;
    }
    return retryWhileNeeded(connectivity, isStillNeededAfterTrying, timers);
  }

  return {
    async id() {
      const load = () => thisComputer.id();
      const loaded = await loadWithOwnerCopy({ load, copy, ownerId: ownerId(), connectivity });
      if (loaded.kind === 'unavailable') {
        throw new Error("This computer's id could not be read from the site, and none is kept.");
      }
      lastId = loaded.value;
      if (loaded.fromCopy) stopRenewal ??= startRenewal();
      else endRenewal();
      return loaded.value;
    },
    subscribe: newIds.on,
  };
}

/** The id hardly ever changes, and reading is faster than writing. */
function writtenIfChanged(copy: OwnerCopy<string>): OwnerCopy<string> {
  return {
    ...copy,
    beginWrite(ownerId) {
      const write = copy.beginWrite(ownerId);
      return async (id) => {
        if ((await copy.read(ownerId)) !== id) await write(id);
      };
    },
  };
}
