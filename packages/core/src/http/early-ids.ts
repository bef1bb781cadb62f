import { isRecord } from '../value/is-record';
import { mayHaveBeenDone } from './request-failures';

const EARLY_ID = /early-[\da-f-]{36}/g;

export interface EarlyIds {
  /** Returns an id under which a new thing is shown until the site has given it one. */
  take(): string;
  /**
   * Creates the thing with `request`, which returns its id at the site. If that fails, it is sent again by the next
   * call. The next request that names the thing sends it again too, unless the site may have created the thing already.
   */
  create(earlyId: string, request: () => Promise<string>): Promise<string>;
  /** Whether the thing was created in this window. */
  beganHere(id: string): boolean;
  /** Whether the site has not created the thing yet. False for any other id. */
  isAwaited(id: string): boolean;
  /** The id at the site, if it is known by now. Any other id is returned as it is. */
  now(id: string): string;
  /** The id under which this window has first shown the thing. It stays the same, so it can be a React key. */
  first(id: string): string;
  /** Resolves to the id at the site. If the thing could not be created, this waits for the next try. */
  whenCreated(id: string): Promise<string>;
  /** The same, but begins the next try itself, and rejects if that fails too. */
  atSite(id: string): Promise<string>;
  /**
   * Replaces the early ids in the address and in the fields of the body. Returns a promise only if the site has not
   * created one of the things yet. It rejects if that fails.
   */
  settle(address: string, body: unknown): Named | Promise<Named>;
}

interface Named {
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
 * What a press opens is on the screen at once, and the request that creates it follows. Meanwhile the thing has an early
 * id. It can be used like any other: `call` holds back each request that names it until the site has given the thing its
 * own id.
 */
export function createEarlyIds(): EarlyIds {
  const things = new Map<string, EarlyThing>();
  const firstIds = new Map<string, string>();
  const now = (id: string) => things.get(id)?.siteId ?? id;
  const isAwaited = (id: string) => things.has(id) && now(id) === id;

  /** Joins the running try, or begins another one. */
  function createNow(earlyId: string): Promise<string> {
    const thing = things.get(earlyId)!;
    if (!thing.request) return new Promise((resolve) => thing.onTry.push(resolve));
    if (thing.underWay) return thing.underWay;
    const created = thing.request().then(
      (siteId) => {
        firstIds.set(siteId, earlyId);
        // It may hold a whole file.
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

  /** A save that follows by itself must not create a second thing. The person may decide to. */
  const createForOther = (earlyId: string) => {
    const { unsure } = things.get(earlyId)!;
    return unsure === undefined ? createNow(earlyId) : Promise.reject(unsure as Error);
  };

  function settle(address: string, body: unknown): Named | Promise<Named> {
    const fields = isRecord(body) ? Object.entries(body) : [];
    const named = fields.filter((field): field is [string, string] => things.has(field[1] as string));
    const ids = [...(address.match(EARLY_ID) ?? []), ...named.map(([, id]) => id)];
    const awaited = ids.filter(isAwaited);
    if (awaited.length > 0) return Promise.all(awaited.map(createForOther)).then(() => settle(address, body));
    const settled = named.map(([key, id]) => [key, now(id)]);
    return {
      address: address.replace(EARLY_ID, now),
      body: settled.length > 0 ? { ...(body as object), ...Object.fromEntries(settled) } : body,
    };
  }

  return {
    take() {
      const id = `early-${crypto.randomUUID()}`;
      things.set(id, { onTry: [] });
      return id;
    },

    create(earlyId, request) {
      things.get(earlyId)!.request = request;
      return createNow(earlyId);
    },

    beganHere: (id) => things.has(id) || firstIds.has(id),
    isAwaited,
    now,
    first: (id) => firstIds.get(id) ?? id,

    whenCreated(id) {
      const thing = things.get(id);
      if (!thing) return Promise.resolve(id);
      return new Promise((resolve) => {
        const follow = (created: Promise<string>) => void created.then(resolve, () => {});
        if (thing.underWay) follow(thing.underWay);
        thing.onTry.push(follow);
      });
    },

    atSite: async (id) => (isAwaited(id) ? createNow(id) : now(id)),

    settle,
  };
}

/** The early ids of this window. */
export const earlyIds = createEarlyIds();
