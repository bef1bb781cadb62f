import { addressOf, call } from '../http/endpoint';
import { flipTo } from '../http/flip-to';
import type { HttpClient } from '../http/http-client';
import { socketHeaders } from '../http/socket-headers';
import type { BodyDoc } from './body-doc';
import type { DuplicateRemap } from './duplicate-remap';
import type { LoadedBody } from './loaded-body';
import { DOCUMENT_PAGES_PATH, movePageEndpoint, pageEndpoints } from './page-endpoints';

/** Only for a top-level page: `place` is a project's id or `PRIVATE_PLACE`. */
export interface PagePlacement {
  place?: string;
}

/** A setting that is left out keeps its value. */
export interface PageReadingSettings {
  wide_mode?: boolean;
  small_text?: boolean;
}

export interface LoadedPageBody extends LoadedBody {
  remap: DuplicateRemap | null;
}

/** However often it is sent with the same key, the site makes one page. The browser itself may repeat a request. */
export const createPage = (
  http: HttpClient,
  parentId: string | null = null,
  placement: PagePlacement = {},
  clientKey: string = crypto.randomUUID(),
) => call(http, pageEndpoints.create, { body: { parent_id: parentId, ...placement, client_key: clientKey } });

/** `position` is the index among the new siblings, counted without the page itself. */
export const movePage = (http: HttpClient, id: string, parentId: string | null, position: number) =>
  call(http, movePageEndpoint, { params: { id }, body: { parent_id: parentId, position } });

/** Returns the page's edit time after the save. */
export const renamePage = async (http: HttpClient, id: string, title: string) =>
  editTimeOf(await call(http, pageEndpoints.update, { params: { id }, body: { title } }));

/** Moves the page to 已刪除, from where it can be restored. */
export const deletePage = (http: HttpClient, id: string) =>
  call(http, pageEndpoints.delete, { params: { id } });

export const forceDeletePage = (http: HttpClient, id: string) =>
  call(http, pageEndpoints.forceDelete, { params: { id } });

/** The site refuses a page that is in 封存 already, so only a look can tell whether an earlier try has worked. */
export const archivePage = (http: HttpClient, id: string, isArchived: () => Promise<boolean>) =>
  call(http, pageEndpoints.archive, { params: { id }, look: isArchived });

export const unarchivePage = (http: HttpClient, id: string) =>
  call(http, pageEndpoints.unarchive, { params: { id } });

export const restorePage = (http: HttpClient, id: string) =>
  call(http, pageEndpoints.restore, { params: { id } });

/** Copies the page with its subtree, once for each key, and returns the id of the copy. */
export const duplicatePage = async (http: HttpClient, id: string, clientKey: string = crypto.randomUUID()) =>
  (await call(http, pageEndpoints.duplicate, { params: { id }, body: { client_key: clientKey } })).id;

/** `isWanted` looks whether the page has become what the person wants, if the response is lost. */
export const setLocked = (
  http: HttpClient,
  id: string,
  locked: boolean,
  isWanted: () => Promise<boolean>,
) => {
  const look = async () => ((await isWanted()) ? { locked } : null);
  return flipTo(locked, async () => {
    return (await call(http, pageEndpoints.toggleLock, { params: { id }, look })).locked;
  });
};

export const setFavorite = (
  http: HttpClient,
  id: string,
  favorite: boolean,
  isWanted: () => Promise<boolean>,
) => {
  const look = async () => ((await isWanted()) ? { favorite } : null);
  return flipTo(favorite, async () => {
    return (await call(http, pageEndpoints.toggleFavorite, { params: { id }, look })).favorite;
  });
};

/** Returns the page's edit time after the save. */
export const savePageSettings = async (http: HttpClient, id: string, settings: PageReadingSettings) =>
  editTimeOf(await call(http, pageEndpoints.saveSettings, { params: { id }, body: settings }));

export async function readPageUpdates(http: HttpClient, id: string): Promise<LoadedPageBody> {
  const { data, ...rest } = await call(http, pageEndpoints.readUpdates, { params: { id } });
  return { updates: data, ...rest };
}

/** The site passes the update on to every connection but that of `socketId`. */
export const sendPageUpdate = (http: HttpClient, id: string, payload: string, socketId?: string | null) =>
  call(http, pageEndpoints.sendUpdate, {
    params: { id },
    body: { payload },
    ...socketHeaders(socketId),
  });

/** Saves the Cached Copy, which also takes off the mark of a body written outside the editor. */
export const savePageContent = (http: HttpClient, id: string, content: BodyDoc) =>
  call(http, pageEndpoints.saveContent, { params: { id }, body: { content } });

export const claimPageSeed = (http: HttpClient, id: string) =>
  call(http, pageEndpoints.claimSeed, { params: { id } });

export const consumePageRemap = (http: HttpClient, id: string) =>
  call(http, pageEndpoints.consumeRemap, { params: { id } });

/** Has the site copy a picture from another host, and returns the address of the copy. */
export const importPageImage = async (http: HttpClient, id: string, url: string) =>
  (await call(http, pageEndpoints.importImage, { params: { id }, body: { url } })).url;

export const importPageFile = (http: HttpClient, id: string, url: string) =>
  call(http, pageEndpoints.importFile, { params: { id }, body: { url } });

export const createPageBookmark = (http: HttpClient, id: string, url: string) =>
  call(http, pageEndpoints.createBookmark, { params: { id }, body: { url } });

/** The empty text takes the Custom Link away. Returns the link as the site stored it. */
export const savePageSlug = async (http: HttpClient, id: string, slug: string) =>
  (await call(http, pageEndpoints.setSlug, { params: { id }, body: { slug } })).slug;

export const savePagePublic = async (http: HttpClient, id: string, next: boolean) =>
  (await call(http, pageEndpoints.setPublic, { params: { id }, body: { is_public: next } })).is_public;

export const pagePermissionsAddress = (id: string) =>
  addressOf(pageEndpoints.readPermissions, { params: { id } });

/** The page's own path, under which the history requests find its records. */
export const pageHistoryBasePath = (id: string) => `${DOCUMENT_PAGES_PATH}/${encodeURIComponent(id)}`;

export const editTimeOf = (answer: { updated_at?: string | null } | null | undefined) =>
  answer?.updated_at ?? null;
