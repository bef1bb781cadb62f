import type { LoadedPageBody } from './page-requests';

export type ReadPageFromSite = (pageId: string) => Promise<LoadedPageBody>;

/** Loads the body of an open page and its later updates. */
export interface PageBodySource {
  load(): Promise<LoadedPageBody>;
  /**
   * Calls `apply` with each update that reaches the device and was not returned by `load`. Returns the function that
   * stops this.
   */
  follow(apply: (payload: string) => void): () => void;
  /**
   * Reads the body from the site, even if the device has a copy. Only defined if `load` may return the device's copy.
   */
  readSite?(): Promise<LoadedPageBody>;
}

/** Used if the local database cannot be opened. */
export const siteOnlyPageBody = (pageId: string, readServer: ReadPageFromSite): PageBodySource => ({
  load: () => readServer(pageId),
  follow: () => () => {},
});
