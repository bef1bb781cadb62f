import { isRecord } from '../value/is-record';
import { mayHaveBeenDone } from './request-failures';

const EARLY_ID = /early-[\da-f-]{36}/g;

interface RequestParts {
  address: string;
  body: unknown;
}

interface EarlyThing {
  siteId?: string;
  request?: (() => Promise<string>) | undefined;
  /** Missing before the first try and after a failed one. */
  underWay?: Promise<string> | undefined;
  /** The failure of the last try if nobody knows whether the site has created the thing. */
  unsure?: unknown;
  /** Called with each try to create the thing. */
  onTry: ((created: Promise<string>) => void)[];
}

/**
 * A press that creates a thing shows it at once, and the request that creates it at the site follows. Until the site has
 * given the thing its own id, it has an early id, with which it can be used like any other: `call` holds back each
 * request that contains an early id until the site's own id is known.
 */
function createEarlyIds() {
  const things = new Map<string, EarlyThing>();
  const firstIds = new Map<string, string>();
  const currentId = (id: string) => things.get(id)?.siteId ?? id;
  const isAwaited = (id: string) => things.has(id) && currentId(id) === id;

  /** Joins the running try, or begins another one. */
  function createNow(earlyId: string): Promise<string> {
    const thing = things.get(earlyId)!;
    if (!thing.request) return new Promise((resolve) => thing.onTry.push(resolve));
    if (thing.underWay) return thing.underWay;
    const created = thing.request().then(
      (siteId) => {
        firstIds.set(siteId, earlyId);
        // Frees its memory, because the request may contain a whole file.
        thing.request = undefined;
        return (thing.siteId = siteId);
      },
      (error: unknown) => {
        thing.underWay = undefined;
        if (mayHaveBeenDone(error)) thing.unsure = error;
        throw error;
      },
    );
    thing.underWay = created;
    thing.unsure = undefined;
    for (const follow of thing.onTry) follow(created);
    return created;
  }

  /**
   * For a request that contains the early id. If the site may have created the thing already, only the person may decide
   * to create it again, so this rejects.
   */
  const createForOther = (earlyId: string) => {
    const { unsure } = things.get(earlyId)!;
    return unsure === undefined ? createNow(earlyId) : Promise.reject(unsure as Error);
  };

  function withSiteIds(address: string, body: unknown): RequestParts | Promise<RequestParts> {
    const fields = isRecord(body) ? Object.entries(body) : [];
    const early = fields.filter((field): field is [string, string] => things.has(field[1] as string));
    const ids = [...(address.match(EARLY_ID) ?? []), ...early.map(([, id]) => id)];
    const awaited = ids.filter(isAwaited);
    if (awaited.length > 0)
      return Promise.all(awaited.map(createForOther)).then(() => withSiteIds(address, body));
    const replaced = early.map(([key, id]) => [key, currentId(id)]);
    return {
      address: address.replace(EARLY_ID, currentId),
      body: replaced.length > 0 ? { ...(body as object), ...Object.fromEntries(replaced) } : body,
    };
  }

  return {
    /** Returns an id under which a new thing is shown until the site has given it one. */
    take(): string {
      const id = `early-${crypto.randomUUID()}`;
      things.set(id, { onTry: [] });
      return id;
    },

    /**
     * Creates the thing with `request`, which returns its id at the site. If that fails, it is sent again by the next
     * call. The next request that contains the early id sends it again too, unless the site may have created the thing
     * already.
     */
    create(earlyId: string, request: () => Promise<string>): Promise<string> {
      things.get(earlyId)!.request = request;
      return createNow(earlyId);
    },

    /** Whether the thing was created in this window. */
    wasCreatedHere: (id: string): boolean => things.has(id) || firstIds.has(id),
    /** Whether the site has not created the thing yet. False for any other id. */
    isAwaited,
    /** Whether the request that creates the thing is still running. */
    isBeingCreated: (id: string): boolean => isAwaited(id) && things.get(id)!.underWay !== undefined,
    /** The id at the site, if it is known by now. Any other id is returned as it is. */
    currentId,
    /** The id under which this window has first shown the thing. It stays the same, so it can be a React key. */
    firstId: (id: string): string => firstIds.get(id) ?? id,

    /** Resolves to the id at the site. If the thing could not be created, this waits for the next try. */
    whenCreated(id: string): Promise<string> {
      const thing = things.get(id);
      if (!thing) return Promise.resolve(id);
      return new Promise((resolve) => {
        const follow = (created: Promise<string>) => void created.then(resolve, () => {});
        if (thing.underWay) follow(thing.underWay);
        thing.onTry.push(follow);
      });
    },

    /** Resolves when the site has created the thing or refused to. At once if no try is under way. */
    async whenTried(id: string): Promise<void> {
      await things.get(id)?.underWay?.catch(() => {});
    },

    /**
     * Replaces the early ids in the address and in the fields of the body. Returns a promise only if the site has not
     * created one of the things yet. It rejects if that fails.
     */
    withSiteIds,
  };
}

/** The early ids of this window. */
export const earlyIds = createEarlyIds();
