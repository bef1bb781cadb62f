/*
 * Lets the user pick a new parent for a page and passes the choice to the caller. The pickable
 * pages feed both the tree picker and a store that holds the picked parent and a pending question.
 * Confirming in that store leads either to `onMove` or to a question, and the question's answer
 * goes back to the store. The dialog does not close itself after a move, so the caller has to do
 * that or supply `error`.
 */
import { DocumentTreePicker } from '@velmora/app-shared/document/document-tree-picker';
import { usePickablePages } from '@velmora/app-shared/document/use-pickable-pages';
import { hasPickedParent } from '@velmora/core/document/has-picked-parent';
import { MOVE_PAGE_WORDS } from '@velmora/core/document/page-move-words';
import type { SidebarPageRow } from '@velmora/core/document/tree/page-rows';
import { createMovePagePick } from '@velmora/hooks/document/move/move-page-pick';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { Button } from '@velmora/ui/button/button';
import { StatusText } from '@velmora/ui/form/status-text';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { useState } from 'react';
import { useStore } from 'zustand';
import { PageMoveConfirm } from './page-move-confirm';

export interface MovePageDialogProps {
  pageId: string;
  /** Returns the rows of the sidebar's tree. Called when 移動 is pressed. */
  pages: () => readonly SidebarPageRow[];
  busy: boolean;
  /** The reason why the site refused the last move. */
  error: string | null;
  /**
   * Gets null for the top level.
   */
  onMove: (parentId: string | null) => void;
  onClose: () => void;
}

export function MovePageDialog({ pageId, pages, busy, error, onMove, onClose }: MovePageDialogProps) {
  const pickable = usePickablePages();
  // The store below is created once, on the first render. Its callbacks read the props through
  // this holder, since they would otherwise keep using the rows and handlers of that first render.
  const latest = useLatest({ pages, pickable, onMove });
  const [store] = useState(() =>
    createMovePagePick({
      pageId,
      pages: () => latest.read().pages(),
      pickable() {
        const { pickable: read } = latest.read();
        // Null tells the store that there are no pages to judge by, which covers both a read in
        // progress and a failed one.
        return read.state === 'loaded' ? read.value : null;
      },
      move: (parentId) => latest.read().onMove(parentId),
    }),
  );
  const pick = useStore(store);

  return (
    <ModalShell
      title={MOVE_PAGE_WORDS.title}
      onClose={onClose}
      saving={busy}
      bodyClass="space-y-3 p-4"
      footer={
        <>
          <Button variant="quiet" onClick={onClose}>
            取消
          </Button>
          <Button disabled={busy || !hasPickedParent(pick)} onClick={() => pick.confirm()}>
            移動
          </Button>
        </>
      }
    >
      <StatusText size="xs">{MOVE_PAGE_WORDS.lead}</StatusText>
      <DocumentTreePicker
        pickable={pickable}
        value={pick.parentId}
        onChange={(parentId) => pick.pick(parentId)}
        excludeIds={[pageId]}
      />
      {error && (
        <StatusText role="alert" tone="error">
          {error}
        </StatusText>
      )}
      {pick.question && (
        <PageMoveConfirm
          question={pick.question}
          onConfirm={() => pick.agree()}
          onClose={() => pick.dismiss()}
        />
      )}
    </ModalShell>
  );
}
