/*
 * Assembles the site object that features work with from the parts it is given. Broadcasts and
 * file changes are tied to the outcome of the request: a broadcast waits for success, and a file
 * change is undone on refusal. Services are built lazily and receive the finished site.
 */
import { createBackground } from '../kit/background';
import type { SiteServices } from '../kit/feature';
import { createFileStore, type ByteStore } from '../kit/file-store';
import type { Site } from '../kit/site';
import type { RequestChanges } from './request-changes';
import { createSyncTokens } from './sync-service/sync-tokens';
import { createSiteTokens } from './tokens';

export interface SiteParts extends Pick<
  Site,
  'address' | 'keptFolder' | 'tables' | 'live' | 'settings' | 'now' | 'closing'
> {
  bytes: ByteStore;
  services: Map<string, (site: Site) => unknown>;
  changes: RequestChanges;
  onFault(error: unknown): void;
}

/** Builds what the features are handed. */
export function createSite({ bytes, services, changes, onFault, ...given }: SiteParts): Site {
  const { address, tables, live, settings, now, closing } = given;
  let lastTime = 0;

  const site: Site = {
    ...given,
    ...createBackground({
      closing,
      // A function, so that a later change to the settings takes effect; the same goes for
      // `accessSeconds` below.
      pace: () => settings.pace,
      outsideRequest: changes.outsideRequest,
      onFault,
    }),
    live: {
      ...live,
      broadcast(channel, event, ...rest) {
        // The leading dot is dropped before the lookup. With `otherNames` of `['a', 'b']`, both
        // `.b` and `b` are sent as `other.name.1`, while `.c` is sent as `c`.
        const name = event.replace(/^\./, '');
        const sent = settings.otherNames.includes(name)
          ? `other.name.${settings.otherNames.indexOf(name)}`
          : name;
        changes.onSuccess(() => live.broadcast(channel, sent, ...rest));
      },
    },
    files: createFileStore(tables.storedFiles, undoableBytes(bytes, changes), address),
    services: {} as SiteServices,
    tokens: createSiteTokens({ tables, now, accessSeconds: () => settings.accessSeconds }),
    syncTokens: createSyncTokens(now),
    // No two calls return the same time, so rows made within one millisecond keep their order: if
    // the clock reads 1000 twice, the results stand for 1000 and 1001. It also never runs
    // backwards when the clock does.
    time: () => new Date((lastTime = Math.max(now(), lastTime + 1))).toISOString(),
    ago: (minutes) => new Date(now() - minutes * 60_000).toISOString(),
  };

  // Built on first use, so that one service can use another whatever the order of the features.
  for (const [name, create] of services) {
    // Each service has its own variable, which keeps what the first use built. Two services that
    // read each other while being built would recurse without end, since neither is stored yet.
    let service: unknown;
    Object.defineProperty(site.services, name, { enumerable: true, get: () => (service ??= create(site)) });
  }
  return site;
}

/** Makes sure that a refused request also takes back the files that it stored or deleted. */
function undoableBytes(store: ByteStore, { noteUndo }: RequestChanges): ByteStore {
  const noteFormer = (id: string) => {
    // Read before the change, as the undo needs the former bytes; if there were none, it deletes
    // the id.
    const former = store.get(id);
    noteUndo(() => (former ? store.set(id, former) : store.delete(id)));
  };
  return {
    get: (id) => store.get(id),
    set(id, bytes) {
      noteFormer(id);
      store.set(id, bytes);
    },
    delete(id) {
      noteFormer(id);
      store.delete(id);
    },
  };
}
