/*
 * Shows a row that is in the 垃圾桶 and offers to restore it or, with the right to do so, to delete
 * it forever. `OpenTrashedRow` takes the row and the actions from the store; `TrashedRowBox` only
 * draws them and keeps the state of the delete question. Restoring happens on one press, deleting
 * needs a confirmation.
 */
import { useState } from 'react';
import { rowLabel } from '@velmora/core/custom-data/row/row-label';
import { CARD_STEP_WORDS, forceDeleteQuestionOf } from '@velmora/core/custom-data/row/row-steps';
import {
  IN_THE_TRASH_WORDS,
  type TrashedRow,
  useTrashedRow,
  type TrashedRowBoxStore,
} from '@velmora/hooks/custom-data/trashed-row-box';
import { Button } from '@velmora/ui/button/button';
import { ConfirmDialog } from '@velmora/ui/modal/confirm-dialog';
import { ModalShell } from '@velmora/ui/modal/modal-shell';

export interface TrashedRowBoxProps {
  row: TrashedRow;
  onClose: () => void;
  onRestore: () => void;
  onForceDelete: () => void;
}

/** The dialog that shows a row in the 垃圾桶. */
export function TrashedRowBox({ row, onClose, onRestore, onForceDelete }: TrashedRowBoxProps) {
  // Local, because the question matters only while this row is shown. It is gone when the box
  // unmounts.
  const [isAsking, setAsking] = useState(false);
  return (
    <>
      <ModalShell
        title={rowLabel(row)}
        onClose={onClose}
        widthClass="max-w-md"
        footer={
          <>
            {row.can_delete_forever && (
              <Button variant="danger" onClick={() => setAsking(true)}>
                {CARD_STEP_WORDS.forceDelete(false)}
              </Button>
            )}
            <Button onClick={onRestore}>{CARD_STEP_WORDS.restore(false)}</Button>
          </>
        }
      >
        <p>{IN_THE_TRASH_WORDS}</p>
      </ModalShell>
      <ConfirmDialog
        danger
        open={isAsking}
        {...forceDeleteQuestionOf(row)}
        onCancel={() => setAsking(false)}
        onConfirm={() => {
          // The question closes first, whatever comes of the deletion. The box behind it stays
          // until the store no longer gives a row.
          setAsking(false);
          onForceDelete();
        }}
      />
    </>
  );
}

/** Shows the row in the 垃圾桶 that is open on the page, if any. */
export function OpenTrashedRow({ box }: { box: TrashedRowBoxStore }) {
  const row = useTrashedRow(box);
  // The actions are read without a subscription; redraws come from `useTrashedRow`.
  const { close, restore, forceDelete } = box.getState();
  // Without an open row nothing is drawn, and the state of the question is dropped with the box.
  return row && <TrashedRowBox row={row} onClose={close} onRestore={restore} onForceDelete={forceDelete} />;
}
