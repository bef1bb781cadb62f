import type { Editor } from '@tiptap/core';
import type { Transaction } from '@tiptap/pm/state';
import { isTransaction } from '@velmora/core/document/body-transaction';
import { missingChildIds } from '@velmora/core/document/missing-child-ids';
import {
  collectPageLinkIds,
  collectPageLinks,
  mayTouchPageLinks,
  pageLinkBlock,
  pageLinkRemovals,
} from './page-link-walks';

export interface ChildBlocksOptions {
  editor(): Editor | null;
  /**
   * Called when the person has deleted the last link to a child page. Returns whether the host moved that page to 已刪除.
   */
  onRemoved(pageId: string): boolean;
  /** Called when the deleted block of a child page is restored, for example by an undo. */
  onRestored(pageId: string): void;
}

export interface ChildBlocks {
  /** Must be called for every change of the body. `isLocal` is false for a change from another window. */
  onUpdate(isLocal: boolean, transaction: unknown): void;
  /** Adds a block for each child page to which the body has no link. Returns the child pages that it now shows. */
  addBlocksFor(childIds: readonly string[]): string[];
  /** With `blockOnly`, links inside of sentences stay. */
  removeBlocksFor(childIds: readonly string[], blockOnly?: boolean): void;
  /**
   * Must be called after a whole body was loaded or replaced, to update the list of known blocks. If an unknown block
   * is deleted, that is not noticed.
   */
  syncKnown(): void;
  /** Changes the body with `write`, without treating links that it adds or deletes as the person's work. */
  ignoreDuring(write: () => void): void;
}

/** Watches the blocks that represent the child pages of a page. */
export function createChildBlocks({ editor, onRemoved, onRestored }: ChildBlocksOptions): ChildBlocks {
  const deletedHere = new Set<string>();
  let known = new Set<string>();
  let ignoredWrites = 0;

  function syncKnown(): void {
    const drawn = editor();
    if (drawn) known = collectPageLinks(drawn.state.doc).blocks;
  }

  function ignoreDuring(write: () => void): void {
    ignoredWrites++;
    try {
      write();
    } finally {
      ignoredWrites--;
    }
  }

  /**
   * Makes a change that is not the person's. If it were treated as theirs, a child page that was only moved to another
   * page would be deleted.
   */
  function writeOwn(drawn: Editor, transaction: Transaction): void {
    if (!transaction.docChanged) return;
    // An undo would remove the block for good, because the child already counts as shown.
    transaction.setMeta('addToHistory', false);
    ignoreDuring(() => drawn.view.dispatch(transaction));
    syncKnown();
  }

  return {
    syncKnown,
    ignoreDuring,

    onUpdate(isLocal, transaction) {
      const drawn = editor();
      if (!drawn || ignoredWrites > 0) return;
      if (isTransaction(transaction) && !mayTouchPageLinks(transaction as Transaction)) return;

      const { linked, blocks } = collectPageLinks(drawn.state.doc);
      const removedIds = isLocal ? [...known].filter((id) => !linked.has(id)) : [];
      const addedIds = [...blocks].filter((id) => !known.has(id));
      known = blocks;
      for (const id of removedIds) if (onRemoved(id)) deletedHere.add(id);
      for (const id of addedIds) if (deletedHere.delete(id)) onRestored(id);
    },

    addBlocksFor(childIds) {
      const drawn = editor();
      if (!drawn) return [];
      const { doc, tr, schema } = drawn.state;
      const missing = missingChildIds(childIds, collectPageLinkIds(doc));
      writeOwn(
        drawn,
        tr.insert(
          doc.content.size,
          missing.map((id) => schema.nodeFromJSON(pageLinkBlock(id))),
        ),
      );
      return [...new Set(childIds)];
    },

    removeBlocksFor(childIds, blockOnly = false) {
      const drawn = editor();
      if (!drawn) return;
      const { doc, tr } = drawn.state;
      for (const { from, to } of pageLinkRemovals(doc, childIds, blockOnly)) tr.delete(from, to);
      writeOwn(drawn, tr);
    },
  };
}
