import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import {
  CARD_STEP_WORDS,
  forceDeleteQuestionOf,
  type CardStep,
} from '@velmora/core/custom-data/row/row-steps';
import type { CardActions } from '@velmora/hooks/board/cards/board-cards';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { ConfirmDialog } from '@velmora/ui/modal/confirm-dialog';
import { useCallback, useState } from 'react';

interface CardForceDeleteProps {
  /** Null if there is no question. */
  row: CustomDataRow | null;
  onClose: () => void;
  onForceDelete: (row: CustomDataRow) => void;
}

/** Asks for confirmation before a card's row is deleted for good. */
function CardForceDelete({ row, onClose, onForceDelete }: CardForceDeleteProps) {
  const word = CARD_STEP_WORDS.forceDelete(false);
  return (
    <ConfirmDialog
      {...(row ? forceDeleteQuestionOf(row) : { title: word, confirmLabel: word })}
      open={row !== null}
      danger
      onCancel={onClose}
      onConfirm={() => {
        onClose();
        if (row) onForceDelete(row);
      }}
    />
  );
}

/** The actions of all cards on a screen. Only 永久刪除 asks first. The screen must render the question. */
export function useCardSteps(actions: CardActions, offline: boolean) {
  const latest = useLatest(actions);
  const [asked, setAsked] = useState<CustomDataRow | null>(null);
  const onStep = useCallback(
    (step: CardStep, row: CustomDataRow) => {
      if (step === 'forceDelete') setAsked(row);
      else void latest.read()[step](row);
    },
    [latest],
  );
  const question = (
    <CardForceDelete
      row={asked}
      onClose={() => setAsked(null)}
      onForceDelete={(row) => void actions.forceDelete(row)}
    />
  );
  return { onStep: offline ? undefined : onStep, question };
}
