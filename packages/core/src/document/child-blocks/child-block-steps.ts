import type { SidebarPageRow } from '../tree/page-rows';

/** The functions that keep the links to child pages in a body the same as the page tree. */
export interface ChildBlockSteps {
  /** Runs `write` without treating its changes as edits of the person. */
  ignoreDuring(write: () => void): void;
  /** Call this after a body was loaded, because only known blocks are reported when they are removed. */
  syncKnown(): void;
  /** Adds the missing links. Returns the ids of the children that have a link now, or none if there is no editor. */
  addBlocksFor(childIds: readonly string[]): string[];
  /** With `blockOnly`, mentions within a sentence are kept. */
  removeBlocksFor(childIds: readonly string[], blockOnly?: boolean): void;
  onUpdate(isLocal: boolean, transaction: unknown): void;
  /** Includes archived pages, because links to them still work. */
  pages(): readonly SidebarPageRow[];
  pendingBlockIds(): readonly string[];
  pendingRemovalIds(): readonly string[];
  onBlocksAppended(shownIds: readonly string[]): void;
  onBlocksRemoved(removedIds: readonly string[]): void;
}

/** For a page that does not observe its links to child pages. */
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
