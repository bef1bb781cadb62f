/**
 * `reach`: the site does the work, but its response waits. `lose`: it does the work, and the response is lost. `cut`: the
 * request never arrives. `overtake`: the newest request is answered before the others.
 */
export type Fate = 'reach' | 'answer' | 'overtake' | 'lose' | 'cut' | 'refuse';

interface Waiting {
  reach(): Promise<Response>;
  settle(fate: Fate): void;
  isReached: boolean;
}

/** A `fetch` whose requests wait, one by one, for what is to become of them. */
export function createHeldConnection(holds = (method: string, _path: string) => method !== 'GET') {
  const waiting: Waiting[] = [];
  let atWork = 0;
  const connection = { isHeld: false, send, next, settle };

  async function reachSite(...request: Parameters<typeof fetch>): Promise<Response> {
    atWork += 1;
    try {
      const response = await fetch(...request);
      const body = await response.arrayBuffer();
      return new Response(body.byteLength > 0 ? body : null, response);
    } finally {
      atWork -= 1;
    }
  }

  async function send(...[address, options]: Parameters<typeof fetch>): Promise<Response> {
    const ask = () => reachSite(address, { ...options, signal: null });
    if (
      !connection.isHeld ||
      !holds(options?.method ?? 'GET', new URL(address instanceof Request ? address.url : address).pathname)
    )
      return ask();
    let asked: Promise<Response> | null = null;
    const reach = () => (asked ??= ask());
    const fate = await new Promise<Fate>((resolve, reject) => {
      const entry: Waiting = { reach, settle: resolve, isReached: false };
      waiting.push(entry);
      options?.signal?.addEventListener('abort', () => {
        if (waiting.includes(entry)) waiting.splice(waiting.indexOf(entry), 1);
        reject(options.signal!.reason);
      });
    });
    if (fate === 'refuse') return Response.json({ message: '不行' }, { status: 422 });
    if (fate !== 'cut') await reach();
    if (fate !== 'answer') throw new TypeError('Failed to fetch');
    return reach();
  }

  /** Decides about the oldest request that waits. Returns false if there is none. */
  function next(fate: Fate): boolean {
    if (fate === 'overtake') {
      if (waiting.length < 2) return false;
      waiting.pop()!.settle('answer');
      return true;
    }
    const entry = fate === 'reach' ? waiting.find(({ isReached }) => !isReached) : waiting[0];
    if (!entry || (entry.isReached && (fate === 'refuse' || fate === 'cut'))) return false;
    if (fate === 'reach') {
      entry.isReached = true;
      void entry.reach();
    } else waiting.shift()!.settle(fate);
    return true;
  }

  /** Resolves once nothing is under way but what waits. */
  async function settle(): Promise<void> {
    for (let quiet = 0; quiet < 4; quiet++) {
      await new Promise((resolve) => setImmediate(resolve));
      if (atWork > 0) quiet = -1;
    }
  }

  return connection;
}
