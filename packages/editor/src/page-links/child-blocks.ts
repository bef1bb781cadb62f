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
  /** The person deleted a child's block. Returns whether the host sent that child to 已刪除. */
  onRemoved(pageId: string): boolean;
  /** Such a block came back, as after an undo. */
  onRestored(pageId: string): void;
}

export interface ChildBlocks {
  /** Call it for every change of the body. `isLocal` is false for a change from another window. */
  onUpdate(isLocal: boolean, transaction: unknown): void;
  /** Appends a block for each child that the body does not link. Returns the children that it shows now. */
  addBlocksFor(childIds: readonly string[]): string[];
  removeBlocksFor(childIds: readonly string[], blockOnly?: boolean): void;
  /**
   * Call it after a whole body has loaded or was replaced, so that the watch knows its blocks. It does not notice when
   * a block that it does not know is deleted.
   */
  syncKnown(): void;
  ignoreDuring(write: () => void): void;
}

/** Watches the blocks that stand for a page's children. */
export function createChildBlocks({ editor, onRemoved, onRestored }: ChildBlocksOptions): ChildBlocks {
  const deletedHere = new Set<string>();
  let known = new Set<string>();
  let deafWrites = 0;

  function syncKnown(): void {
    const drawn = editor();
    if (drawn) known = collectPageLinks(drawn.state.doc).blocks;
  }

  function ignoreDuring(write: () => void): void {
    deafWrites++;
    try {
      write();
    } finally {
      deafWrites--;
    }
  }

  /** The watch must not take its own write for the person's: a child that only moved away would be deleted. */
  function writeOwn(drawn: Editor, transaction: Transaction): void {
    if (!transaction.docChanged) return;
    // The person cannot undo it either. The page counts the child as shown from now on, so nothing would bring its
    // block back.
    transaction.setMeta('addToHistory', false);
    ignoreDuring(() => drawn.view.dispatch(transaction));
    syncKnown();
  }

  return {
    syncKnown,
    ignoreDuring,

    onUpdate(isLocal, transaction) {
      const drawn = editor();
      if (!drawn || deafWrites > 0) return;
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
