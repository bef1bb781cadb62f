/*
 * Turns the entries of the page menu into handlers that return nothing. The copy entries do their
 * work here and report it; the toggles go to the store, and the remaining entries only open a
 * dialog, which asks before anything is sent. Notices are dropped once the page is closed.
 */
import { documentPathOf } from '@velmora/core/document/page-address';
import type { SidebarPageRow } from '@velmora/core/document/tree/page-rows';
import { fullSiteAddress } from '@velmora/core/platform/full-site-address';
import type { Clipboard, SitePages } from '@velmora/core/platform/platform-interfaces';
import { whilePageIsOpen, type PageActionsStore } from './page-actions-store';
import type { Notify } from './page-notice';

export interface PageMenuHandlerParts {
  actions: Pick<PageActionsStore, 'getState'>;
  clipboard: Clipboard;
  sitePages: SitePages;
  page: Pick<SidebarPageRow, 'id' | 'slug'>;
  notify: Notify;
  markdown(): string | Promise<string>;
}

const COPY_FAILED = '複製失敗';

export function pageMenuHandlers({
  actions,
  clipboard,
  sitePages,
  page,
  notify,
  markdown,
}: PageMenuHandlerParts) {
  const say = whilePageIsOpen(actions, notify);
  // One snapshot is enough for calling actions, as these stay the same functions. Values such as
  // `menuOpen` would go stale in it and must be read through `actions.getState()`.
  const store = actions.getState();

  async function copy(read: () => string | Promise<string>, done: string): Promise<void> {
    store.setMenuOpen(false);
    try {
      const text = read();
      // Browsers only allow writing to the clipboard during the press, so a text that is already known is not awaited.
      const wasWritten = await clipboard.writeText(typeof text === 'string' ? text : await text);
      // A refused write comes back as false and not as an error, so both paths have to report the
      // failure.
      say(wasWritten ? done : COPY_FAILED);
    } catch (error) {
      console.warn('[document] the text to copy was not read:', error);
      say(COPY_FAILED);
    }
  }

  return {
    copyMarkdown: () => void copy(markdown, '已複製 Markdown'),
    copyLink: () => void copy(() => fullSiteAddress(sitePages, documentPathOf(page)), '已複製連結'),
    toggleLock: () => void store.toggleLock(),
    toggleWideMode: () => void store.toggleWideMode(),
    toggleSmallText: () => void store.toggleSmallText(),
    toggleKeptOffline: () => void store.toggleKeptOffline(),
    openImport: () => store.openDialog('import'),
    askDuplicate: () => store.openDialog('duplicate'),
    askArchive: () => store.openDialog('archive'),
    askDelete: () => store.openDialog('delete'),
  };
}
