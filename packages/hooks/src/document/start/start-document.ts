import type { ServerPage } from '@velmora/core/document/page-address';
import { readPageUpdates } from '@velmora/core/document/page-requests';
import { openablePages } from '@velmora/core/document/tree/page-rows';
import { earlyIds } from '@velmora/core/http/early-ids';
import type { HttpClient } from '@velmora/core/http/http-client';
import { createPreferredMode } from '../body/preferred-mode';
import { createEditorFollowUps } from '../child-pages/editor-follow-ups';
import { createPageLinkQueueStore } from '../child-pages/page-link-queue-store';
import { createOpenPageStore, type OpenPageParts } from '../open-page/open-page-store';
import { createPageOpenGate, type PageOpenGateParts } from '../open-page/page-open-gate';
import { createPageTreeStore, holdsPage } from '../tree/page-tree-store';
import { createPageTreeWrites } from '../tree/page-tree-writes';
import { whenSynced } from '../tree/when-synced';
import type { DocumentStartState } from './document-start-state';
import type { DocumentStartup } from './document-startup';
import { lazyLocalDocumentStore } from './lazy-local-document-store';
import { latePageBodies } from './late-page-bodies';
import { createNewPages } from './new-pages';
import { runDocumentStart } from './run-document-start';

/** What the component provides for the start, which uses neither the router nor `window` itself. */
export interface DocumentHost {
  personId: string;
  writeAddress: OpenPageParts['writeAddress'];
  mayLeave: NonNullable<OpenPageParts['mayLeave']>;
  shownPath(): string;
  serverPage: ServerPage | null;
  socketReady: PageOpenGateParts['socketReady'];
  /** Shows a warning in a toast. */
  warn(words: string): void;
}

export interface DocumentStartParts {
  parts: DocumentStartup;
  http: HttpClient;
  personId: string;
  /** Returns the newest values. */
  host(): DocumentHost;
}

/** Creates and starts the stores of one visit. Returns the function that ends the visit. */
export function startDocument(
  { parts, http, personId, host }: DocumentStartParts,
  state: DocumentStartState,
) {
  const lazyStore = lazyLocalDocumentStore(parts.openLocalDocumentStore);
  const tree = createPageTreeStore({ store: lazyStore, meId: personId });
  const openPage = createOpenPageStore({
    tree,
    writeAddress: (path, options) => host().writeAddress(path, options),
    mayLeave: (to) => host().mayLeave(to),
  });
  const preferredMode = createPreferredMode();
  const linkQueue = createPageLinkQueueStore(parts.linkQueue);
  const gate = createPageOpenGate({
    openPage,
    connectivity: parts.connectivity,
    socketReady: () => host().socketReady(),
  });
  const writes = createPageTreeWrites({
    http,
    tree,
    store: lazyStore,
    meId: personId,
    warn: (words) => host().warn(words),
  });
  const newPages = createNewPages({
    personId,
    tree,
    openPage,
    writes,
    preferredMode,
    parentChanged: linkQueue.getState().parentChanged,
  });
  const readPage = (pageId: string) => readPageUpdates(http, pageId);
  const lateBodies = latePageBodies(async () => {
    await tree.getState().start();
    return state.getState().pageBodies;
  }, readPage);
  const followUps = createEditorFollowUps({
    waitForRow: (id) => whenSynced(tree, (lists) => holdsPage(openablePages(lists), id)),
    writes,
    openPage: {
      selectedId: () => openPage.getState().selectedId,
      selectedPage: () => openPage.getState().selectedPage,
      select: openPage.getState().select,
    },
    links: linkQueue.getState(),
    nextMode: preferredMode.read,
    focusTitleOf: (id) => newPages.setState({ focusTitleOf: earlyIds.firstId(id) }),
    inTree: (id) => holdsPage(tree.getState().pages, id),
  });
  state.setState({
    stores: { tree, openPage, writes, gate, followUps, preferredMode, linkQueue, newPages, lateBodies },
  });

  const stop = runDocumentStart(
    {
      ...parts,
      tree,
      lazyStore,
      openPage,
      gate,
      readPageUpdates: readPage,
      shownPath: () => host().shownPath(),
      serverPage: host().serverPage,
    },
    state,
  );

  return () => {
    stop();
    state.setState({ stores: null });
  };
}
