import type { ChildBlockSteps } from '@velmora/core/document/child-blocks/child-block-steps';
import { deadBlockIds, liveChildIds } from '@velmora/core/document/child-blocks/owed-block-ids';
import type { DuplicateRemap } from '@velmora/core/document/duplicate-remap';
import type { LoadedPageBody } from '@velmora/core/document/page-requests';
import { remapDoc } from '@velmora/core/document/remap-doc';
import { shouldSeed } from '@velmora/core/document/seed-rules';
import type { LiveDocument } from '@velmora/editor/collab/live-document';
import type { CachedCopy } from '../../live-body/cached-copy';
import type { PageBodyAccess } from './page-body-access';

export interface PageLoad {
  /** True when the page writes nothing: it is locked, or was opened offline. */
  isLocked(): boolean;
  openedOffline(): boolean;
  body: PageBodyAccess;
  cachedCopy: Pick<CachedCopy, 'markSaved'>;
  children: ChildBlockSteps;
}

export interface LoadedPage {
  pageId: string;
  loaded: LoadedPageBody;
  document: Pick<LiveDocument, 'doc' | 'isEmpty' | 'seed'>;
  mayEdit(): boolean;
  consumeRemap(): Promise<unknown>;
  /** Runs `work` once the site has every change made so far. */
  afterSending(work: () => void): void;
}

/** Brings a page in line with the body that it has just loaded. */
export function runPageLoadSteps(load: PageLoad, page: LoadedPage): void {
  const { content, remap } = page.loaded;
  const writes = !load.isLocked() && page.mayEdit();

  load.cachedCopy.markSaved(content);
  fillEmptyLog(load, page);
  if (remap && writes) repointCopy(load, page, remap);
  load.children.syncKnown();
  if (writes) settleChildBlocks(load.children, page.pageId);
}

function fillEmptyLog({ openedOffline, body }: PageLoad, { loaded, document }: LoadedPage): void {
  const { updates, content } = loaded;
  if (!content || !shouldSeed({ logWasEmpty: updates.length === 0, content })) return;
  // A reader's window and a locked page are seeded too, and the sync holds the seed back. Left blank, such a page
  // could be unlocked, and its first letter would then become its whole body.
  if (!openedOffline()) document.seed(content);
  else if (document.isEmpty()) void body.showReadOnly(document.doc, content);
}

function repointCopy({ body, children }: PageLoad, page: LoadedPage, remap: DuplicateRemap): void {
  const { json, changed } = remapDoc(body.readBody(), remap);
  if (!json) return;
  if (changed) children.ignoreDuring(() => body.replaceBody(json));
  // Cleared any earlier, a failed send would leave the copy pointing at the original for good.
  page.afterSending(() => {
    page.consumeRemap().catch((error: unknown) => {
      console.warn("[document] the copy's remap could not be cleared:", page.pageId, error);
    });
  });
}

function settleChildBlocks(children: ChildBlockSteps, pageId: string): void {
  const owed = liveChildIds(children.pendingBlockIds(), children.pages(), pageId);
  if (owed.length > 0) children.onBlocksAppended(children.addBlocksFor(owed));

  const { deleted, moved } = deadBlockIds(children.pendingRemovalIds(), children.pages(), pageId);
  if (deleted.length > 0) children.removeBlocksFor(deleted);
  if (moved.length > 0) children.removeBlocksFor(moved, true);
  if (deleted.length + moved.length > 0) children.onBlocksRemoved([...deleted, ...moved]);
}
