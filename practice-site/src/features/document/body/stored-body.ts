import { isJsonNode, type BodyDoc } from '@velmora/core/document/body-doc';
import { parsedJson } from '@velmora/core/parsed-json';
import type { Site } from '../../../kit/site';
import { bodyOfLog } from './yjs-body';

const PAGE_TYPE = 'App\\Document\\Page';

export const channelOfPage = (pageId: string) => `document.page.${pageId}`;

/** The page's updates as base64, in the order in which they came. */
export const logOf = ({ tables }: Site, pageId: string) =>
  tables.shareable_updates.where({ shareable_id: pageId }).map(({ payload }) => payload!);

export const loggedBodyOf = (site: Site, pageId: string) => bodyOfLog(logOf(site, pageId));

/** Stores an update, and passes it on to every open window but the sender's. */
export function appendUpdate(
  site: Site,
  pageId: string,
  payload: string,
  socketId: string | null = null,
): void {
  const id = site.services.nextUpdateId();
  site.tables.shareable_updates.put({ id, shareable_type: PAGE_TYPE, shareable_id: pageId, payload });
  site.live.broadcast(channelOfPage(pageId), 'page.updated', { payload }, socketId);
}

/** Clients order a log by its ids, so these must grow, also from one start of the site to the next. */
export function createUpdateIds(site: Site): () => string {
  let last = site.now() * 1000;
  return () => String(++last);
}

export function cachedCopyOf({ tables }: Site, pageId: string) {
  const row = tables.page_cached_copies.get(pageId);
  const content = parsedJson(row?.content ?? 'null');
  return { content: isJsonNode(content) ? content : null, isWrittenOutside: !!row?.body_written_at };
}

/** A copy that was written outside the editor is marked: the log lacks it until a window claims and lands it. */
export function storeCachedCopy(
  site: Site,
  pageId: string,
  content: BodyDoc,
  isWrittenOutside = false,
): void {
  site.tables.page_cached_copies.put({
    id: pageId,
    content: JSON.stringify(content),
    body_written_at: isWrittenOutside ? site.time() : null,
  });
  site.tables.pageSeedClaims.remove(pageId);
}

export function removeBody({ tables }: Site, pageId: string): void {
  tables.shareable_updates.removeWhere({ shareable_id: pageId });
  tables.page_cached_copies.remove(pageId);
  tables.pageSeedClaims.remove(pageId);
}
