import type { LoadedPageBody } from './page-requests';

export type ReadPageFromSite = (pageId: string) => Promise<LoadedPageBody>;

/** Where one open page gets its body from. */
export interface PageBodySource {
  load(): Promise<LoadedPageBody>;
  /** Hands over each update that reaches the device and that `load` did not return. Returns the function that stops it. */
  follow(apply: (payload: string) => void): () => void;
  /** Asks the site, whatever the device holds. Only a source whose `load` may answer from the device has it. */
  readSite?(): Promise<LoadedPageBody>;
}

/** For a host without a local database. */
export const siteOnlyPageBody = (pageId: string, readServer: ReadPageFromSite): PageBodySource => ({
  load: () => readServer(pageId),
  follow: () => () => {},
});
