import type { SidebarPageRow } from '../tree/page-rows';

/** What the loading of a page's body needs in order to bring its page-link blocks in step with the tree. */
export interface ChildBlockSteps {
  /** Runs `write` so that its changes are not taken for the person's. */
  ignoreDuring(write: () => void): void;
  /** Call it after a whole body was loaded: the watch reports a removed block only if it knows the block. */
  syncKnown(): void;
  /** Appends the missing blocks. Returns the children that the body shows, which is none without an editor. */
  addBlocksFor(childIds: readonly string[]): string[];
  /** With `blockOnly`, mentions inside a sentence stay. */
  removeBlocksFor(childIds: readonly string[], blockOnly?: boolean): void;
  onUpdate(isLocal: boolean, transaction: unknown): void;
  /** Those in 封存 are among them: they can be opened, and a link to one is not dead. */
  pages(): readonly SidebarPageRow[];
  pendingBlockIds(): readonly string[];
  pendingRemovalIds(): readonly string[];
  onBlocksAppended(shownIds: readonly string[]): void;
  onBlocksRemoved(removedIds: readonly string[]): void;
}

/** For a page that keeps no watch of its child blocks. */
export const NO_CHILD_BLOCK_STEPS: ChildBlockSteps = {
  ignoreDuring: (write) => write(),
  syncKnown() {},
  addBlocksFor: () => [],
  removeBlocksFor() {},
  onUpdate() {},
  pages: () => [],
  pendingBlockIds: () => [],
  pendingRemovalIds: () => [],
  onBlocksAppended() {},
  onBlocksRemoved() {},
};
