import type { PageBodies } from '@velmora/sync/document/page-bodies';
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { PreferredMode } from '../body/preferred-mode';
import type { EditorFollowUps } from '../child-pages/editor-follow-ups';
import type { PageLinkQueueStore } from '../child-pages/page-link-queue-store';
import type { OpenPageStore } from '../open-page/open-page-store';
import type { PageOpenGate } from '../open-page/page-open-gate';
import type { PageTreeStore } from '../tree/page-tree-store';
import type { PageTreeWrites } from '../tree/page-tree-writes';
import type { OpenedDocumentStore } from './document-startup';
import type { OpenPageBodies } from './late-page-bodies';
import type { NewPagesStore } from './new-pages';

/** The stores of one visit of the documents. They are created and dropped together. */
export interface DocumentStores {
  tree: PageTreeStore;
  openPage: OpenPageStore;
  writes: PageTreeWrites;
  gate: PageOpenGate;
  followUps: EditorFollowUps;
  preferredMode: PreferredMode;
  linkQueue: PageLinkQueueStore;
  newPages: NewPagesStore;
  lateBodies: OpenPageBodies;
}

/** Each field is null before the start has created it, and after the start was stopped. */
export interface DocumentStarted {
  stores: DocumentStores | null;
  store: OpenedDocumentStore | null;
  pageBodies: PageBodies | null;
}

export type DocumentStartState = StoreApi<DocumentStarted>;

export const createDocumentStartState = (): DocumentStartState =>
  createStore<DocumentStarted>()(() => ({ stores: null, store: null, pageBodies: null }));
