import type { ChildBlockSteps } from '@velmora/core/document/child-blocks/child-block-steps';
import { deadBlockIds, liveChildIds } from '@velmora/core/document/child-blocks/queued-block-ids';
import type { DuplicateRemap } from '@velmora/core/document/duplicate-remap';
import { remapDoc } from '@velmora/core/document/remap-doc';
import type { EditorBody } from '@velmora/editor/collab/editor-body';

export interface PageLoad {
  pageId: string;
  /** For a newly copied page, which links and addresses in its body must be replaced. Null for all others. */
  remap: DuplicateRemap | null;
  /** False for a reader, for a locked page, and for one that was opened offline. */
  mayWrite: boolean;
  body: EditorBody;
  children: ChildBlockSteps;
  consumeRemap(): Promise<unknown>;
  /** Calls `work` when the site has all changes made so far. */
  afterSending(work: () => void): void;
}

/** What a page does after its body was loaded. */
export function runPageLoadSteps(page: PageLoad): void {
  if (page.remap && page.mayWrite) repointCopy(page, page.remap);
  page.children.syncKnown();
  if (page.mayWrite) settleChildBlocks(page.children, page.pageId);
}

function repointCopy(page: PageLoad, remap: DuplicateRemap): void {
  const { body, children } = page;
  const { json, changed } = remapDoc(body.readBody(), remap);
  if (!json) return;
  if (changed) children.ignoreDuring(() => body.replaceBody(json));
  // If the remap were deleted earlier and a request failed, the links of the copy would always lead to the original.
  page.afterSending(() => {
    page.consumeRemap().catch((error: unknown) => {
      console.warn("[document] the copy's remap could not be cleared:", page.pageId, error);
    });
  });
}

function settleChildBlocks(children: ChildBlockSteps, pageId: string): void {
  const missing = liveChildIds(children.pendingBlockIds(), children.pages(), pageId);
  if (missing.length > 0) children.onBlocksAppended(children.addBlocksFor(missing));

  const { deleted, moved } = deadBlockIds(children.pendingRemovalIds(), children.pages(), pageId);
  if (deleted.length > 0) children.removeBlocksFor(deleted);
  if (moved.length > 0) children.removeBlocksFor(moved, true);
  if (deleted.length + moved.length > 0) children.onBlocksRemoved([...deleted, ...moved]);
}
