import type { HttpClient, HttpSendOptions } from '@velmora/core/http/http-client';
import { failedInGap, ReadGivenUp } from '@velmora/core/http/request-failures';
import { isPlainRecord } from '@velmora/core/value/is-plain-record';
import type { Connectivity } from '@velmora/core/platform/platform-interfaces';
import { VIEW_LIST_PATHS } from '@velmora/core/table-view/view-list-paths';
import type { KeptViewKind, KeptViews } from '../kept-views';

export const KEPT_VIEW_KINDS = Object.keys(VIEW_LIST_PATHS) as KeptViewKind[];

/** Returned by a route if the copies cannot answer the request. Compare it with `===`. */
export const NO_KEPT_ANSWER = Symbol('no kept answer');

export interface KeptRequest {
  path: string;
  /** The query with its keys as they were sent, including brackets. */
  query: URLSearchParams;
}

/** Answers one kind of request from the views that are stored on the device. */
export interface KeptRoute {
  matches(request: KeptRequest): boolean;
  answer(request: KeptRequest, copies: KeptViews): Promise<unknown>;
}

export interface KeptAnswersOptions {
  connectivity: Pick<Connectivity, 'isOnline'>;
  /** Returns the copies of the signed-in person. Null if nobody is signed in. */
  copies(): KeptViews | null;
  /** Called for each request that the copies may answer. The first route that matches is used. */
  routes(): Promise<readonly KeptRoute[]>;
  /** Called with the views of a kind that the site lists. */
  listed?(kind: KeptViewKind, viewIds: string[]): void;
  /** Called after a failed request. Resolves to true if the site can be reached all the same. */
  siteFailed?(): Promise<boolean>;
  /** Waits while a gap of the connection is short. Resolves to true if a read of rows must be repeated. */
  gapEnded?: (() => Promise<boolean>) | undefined;
}

/** The boards, calendars and datasets read from paths below this one, also what the copies cannot answer. */
const ROWS_PATHS = '/custom-data/';

/**
 * Returns a client that answers requests for stored views from the device while the site cannot be reached. The data
 * is then read-only.
 */
export function withKeptAnswers(http: HttpClient, options: KeptAnswersOptions): HttpClient {
  const { connectivity, listed, siteFailed, gapEnded } = options;
  let copiesUsed = 0;

  async function fromSite(path: string, sent: HttpSendOptions | undefined, isRead: boolean) {
    const answer = await http.json(path, sent);
    const kind = isRead && listed && KEPT_VIEW_KINDS.find((each) => VIEW_LIST_PATHS[each] === path);
    const ids = kind && listedViewIds(answer);
    if (!ids || !connectivity.isOnline()) return answer;
    try {
      listed(kind, ids);
    } catch (error) {
      console.warn('[workspace] the view list was not told to the keeper:', error);
    }
    return answer;
  }

  /** Copies that cannot be read count as not stored. */
  async function fromCopies(path: string): Promise<unknown> {
    const copies = options.copies();
    if (!copies) return NO_KEPT_ANSWER;
    try {
      const request = requestOf(path);
      const route = (await options.routes()).find(({ matches }) => matches(request));
      const answer = route ? await route.answer(request, copies) : NO_KEPT_ANSWER;
      if (answer !== NO_KEPT_ANSWER) copiesUsed += 1;
      return answer;
    } catch (error) {
      console.warn('[sync] the stored copies of views could not be read:', error);
      return NO_KEPT_ANSWER;
    }
  }

  const client: HttpClient = {
    ...http,
    async fromSite(read) {
      for (let isReachable = true; isReachable;) {
        const before = copiesUsed;
        const found = await read();
        if (copiesUsed === before) return found;
        // The copies were used, but the connection may be back already. Then the site is asked again.
        isReachable = (await siteFailed?.()) === true;
      }
      throw new TypeError('Network error: only the device has answered.');
    },
    async json(path, sent) {
      const isRead = (sent?.method ?? 'GET').toUpperCase() === 'GET';
      if (!connectivity.isOnline()) {
        const kept = isRead ? await fromCopies(path) : NO_KEPT_ANSWER;
        return kept === NO_KEPT_ANSWER ? http.json(path, sent) : kept;
      }
      try {
        return await fromSite(path, sent, isRead);
      } catch (error) {
        // The page has given this read up because it knows already that the site cannot be reached.
        const isGivenUp = error instanceof ReadGivenUp;
        if (!isRead || !siteFailed || !failedInGap(error) || (!isGivenUp && (await siteFailed())))
          throw error;
        if (path.startsWith(ROWS_PATHS) && (await gapEnded?.())) {
          // The page repeats this read by itself after the gap.
          if (isGivenUp) throw error;
          return client.json(path, sent);
        }
        const kept = await fromCopies(path);
        if (kept === NO_KEPT_ANSWER) throw error;
        return kept;
      }
    },
  };
  return client;
}

export function requestOf(path: string): KeptRequest {
  const [bare = '', query = ''] = path.split('?', 2);
  return { path: bare, query: new URLSearchParams(query) };
}

/** An empty list means that the person may no longer open any view. A response without a list means nothing. */
function listedViewIds(answer: unknown): string[] | null {
  if (!isPlainRecord(answer) || !Array.isArray(answer.data)) return null;
  return answer.data.flatMap((view: unknown) => (isPlainRecord(view) ? String(view.id) : []));
}
