import { addressOf, call } from '../http/endpoint';
import { toggleTo } from '../http/toggle-to';
import type { HttpClient } from '../http/http-client';
import type { Look } from '../http/repeat-until-known';
import { socketHeaders } from '../http/socket-headers';
import type { BodyDoc } from './body-doc';
import type { DuplicateRemap } from './duplicate-remap';
import type { LoadedBody } from './loaded-body';
import { DOCUMENT_PAGES_PATH, movePageEndpoint, pageEndpoints } from './page-endpoints';

/** Only set for a top-level page. `place` is the id of a project, or `PRIVATE_PLACE`. */
export interface PagePlacement {
  place?: string;
}

/** Settings that are left out keep their value. */
export interface PageReadingSettings {
  wide_mode?: boolean;
  small_text?: boolean;
}

export interface LoadedPageBody extends LoadedBody {
  remap: DuplicateRemap | null;
}

type LookForPage = Look<{ id: string }>;

export const createPage = (
  http: HttpClient,
  look: LookForPage,
  parentId: string | null = null,
  placement: PagePlacement = {},
) => call(http, pageEndpoints.create, { body: { parent_id: parentId, ...placement }, look });

/** `position` is the index among the new siblings, not counting the page itself. */
export const movePage = (http: HttpClient, id: string, parentId: string | null, position: number) =>
  call(http, movePageEndpoint, { params: { id }, body: { parent_id: parentId, position } });

/** Returns the time at which the page was changed. */
export const renamePage = async (http: HttpClient, id: string, title: string) =>
  editTimeOf(await call(http, pageEndpoints.update, { params: { id }, body: { title } }));

/** Moves the page to 已刪除, where it can be restored. */
export const deletePage = (http: HttpClient, id: string) =>
  call(http, pageEndpoints.delete, { params: { id } });

export const forceDeletePage = (http: HttpClient, id: string) =>
  call(http, pageEndpoints.forceDelete, { params: { id } });

/**
 * The site also refuses if the page is already archived. So after a lost response, `isArchived` must check whether the
 * first try succeeded.
 */
export const archivePage = (http: HttpClient, id: string, isArchived: Look<void>) =>
  call(http, pageEndpoints.archive, { params: { id }, look: isArchived });

export const unarchivePage = (http: HttpClient, id: string) =>
  call(http, pageEndpoints.unarchive, { params: { id } });

export const restorePage = (http: HttpClient, id: string) =>
  call(http, pageEndpoints.restore, { params: { id } });

/** Copies the page with all pages below it. Returns the id of the copy. */
export const duplicatePage = async (http: HttpClient, id: string, look: LookForPage) =>
  (await call(http, pageEndpoints.duplicate, { params: { id }, look })).id;

/** `isWanted` checks whether the change was made, in case the response is lost. */
export const setLocked = (
  http: HttpClient,
  id: string,
  locked: boolean,
  isWanted: () => Promise<boolean>,
) => {
  const look = async () => ((await isWanted()) ? { locked } : null);
  return toggleTo(locked, async () => {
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
  return toggleTo(favorite, async () => {
    return (await call(http, pageEndpoints.toggleFavorite, { params: { id }, look })).favorite;
  });
};

/** Returns the time at which the page was changed. */
export const savePageSettings = async (http: HttpClient, id: string, settings: PageReadingSettings) =>
  editTimeOf(await call(http, pageEndpoints.saveSettings, { params: { id }, body: settings }));

export async function readPageUpdates(http: HttpClient, id: string): Promise<LoadedPageBody> {
  const { data, ...rest } = await call(http, pageEndpoints.readUpdates, { params: { id } });
  return { updates: data, ...rest };
}

/** The site sends the update to every connection except `socketId`. */
export const sendPageUpdate = (http: HttpClient, id: string, payload: string, socketId?: string | null) =>
  call(http, pageEndpoints.sendUpdate, {
    params: { id },
    body: { payload },
    ...socketHeaders(socketId),
  });

/** Saves the JSON copy of the body. This also removes the mark of a body that was written outside the editor. */
export const savePageContent = (http: HttpClient, id: string, content: BodyDoc) =>
  call(http, pageEndpoints.saveContent, { params: { id }, body: { content } });

export const claimPageSeed = (http: HttpClient, id: string) =>
  call(http, pageEndpoints.claimSeed, { params: { id } });

export const consumePageRemap = (http: HttpClient, id: string) =>
  call(http, pageEndpoints.consumeRemap, { params: { id } });

/** Lets the site copy a picture from another host. Returns the address of the copy. */
export const importPageImage = async (http: HttpClient, id: string, url: string) =>
  (await call(http, pageEndpoints.importImage, { params: { id }, body: { url } })).url;

export const importPageFile = (http: HttpClient, id: string, url: string) =>
  call(http, pageEndpoints.importFile, { params: { id }, body: { url } });

export const createPageBookmark = (http: HttpClient, id: string, url: string) =>
  call(http, pageEndpoints.createBookmark, { params: { id }, body: { url } });

/** An empty text removes the Custom Link. Returns the link as the site has stored it. */
export const savePageSlug = async (http: HttpClient, id: string, slug: string) =>
  (await call(http, pageEndpoints.setSlug, { params: { id }, body: { slug } })).slug;

export const savePagePublic = async (http: HttpClient, id: string, next: boolean) =>
  (await call(http, pageEndpoints.setPublic, { params: { id }, body: { is_public: next } })).is_public;

export const pagePermissionsAddress = (id: string) =>
  addressOf(pageEndpoints.readPermissions, { params: { id } });

/** The path of a page. The requests for its version history are below it. */
export const pageHistoryBasePath = (id: string) => `${DOCUMENT_PAGES_PATH}/${encodeURIComponent(id)}`;

export const editTimeOf = (answer: { updated_at?: string | null } | null | undefined) =>
  answer?.updated_at ?? null;
