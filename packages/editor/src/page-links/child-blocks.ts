import type { Editor } from '@tiptap/core';
import type { Transaction } from '@tiptap/pm/state';
import { isRedoing, isTransaction } from '@velmora/core/document/body-transaction';
import { missingChildIds } from '@velmora/core/document/missing-child-ids';
import {
  collectPageLinkIds,
  collectPageLinks,
  mayTouchPageLinks,
  pageLinkBlock,
  pageLinkRemovals,
} from './page-link-walks';

export type DeletedPages = Map<string, object>;

export interface ChildBlocksOptions {
  editor(): Editor | null;
  /**
   * The child pages that were moved to 已刪除 because their link was deleted, and by which `ChildBlocks`. All pages of the
   * window share it, since a link that was cut may be pasted into another page.
   */
  deleted: DeletedPages;
  /**
   * Called when the person has deleted the last link to a child page. Returns whether the host moved that page to 已刪除.
   */
  onRemoved(pageId: string): boolean;
  /** Called when the deleted link to a child page is back, by an undo or because it was cut and pasted. */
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
export function createChildBlocks(options: ChildBlocksOptions): ChildBlocks {
  const { editor, deleted, onRemoved, onRestored } = options;
  let known = { linked: new Set<string>(), blocks: new Set<string>() };
  let ignoredWrites = 0;
  const here = {};

  function syncKnown(): void {
    const drawn = editor();
    if (drawn) known = collectPageLinks(drawn.state.doc);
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

      const before = known;
      known = collectPageLinks(drawn.state.doc);
      // Only a redo can repeat a deletion. An undo also removes the link to a new child, which must not be deleted.
      const mayDelete = isLocal || isRedoing(drawn.state);
      const removedIds = mayDelete ? [...before.blocks].filter((id) => !known.linked.has(id)) : [];
      // An undo does not count as local. It only brings back what was deleted here, while a body that is being loaded
      // may contain an older link to a deleted page.
      const restoredIds = [...known.linked].filter(
        (id) => !before.linked.has(id) && deleted.has(id) && (isLocal || deleted.get(id) === here),
      );
      for (const id of removedIds) if (onRemoved(id)) deleted.set(id, here);
      for (const id of restoredIds) {
        deleted.delete(id);
        onRestored(id);
      }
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
