import type { BrowserTab } from '../platform/browser-tabs-state';

/** The part that every result has, whether the request was done, refused or failed. */
export type CommonBrowserResult = {
  tabs: BrowserTab[];
  /** A download that began during this request was cancelled. */
  download_cancelled?: true;
  /** A download that began after the previous result was saved on the person's computer. */
  download_saved?: true;
};

type PagePlace = { url: string; title: string };

/** `navigated` is true if the action changed the tab's address. */
export type ActResult = PagePlace & { navigated: boolean };

/** What the result of each kind has in addition when the request was done. */
export interface BrowserRequestResults {
  open: PagePlace & { tab: string };
  snapshot: PagePlace & { text: string };
  find: PagePlace & { lines: string[] };
  read_text: PagePlace & { text: string };
  click: ActResult;
  type: ActResult;
  press: ActResult;
  scroll: ActResult;
  choose: ActResult;
  switch_tab: PagePlace & { tab: string };
  close_tab: { tab: string };
}
