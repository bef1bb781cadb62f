import type { FieldChangeWarning } from '@velmora/core/custom-table/field-editor/field-change-warning';
import type { FieldDraft } from '@velmora/core/custom-table/field-editor/field-draft';
import { useState } from 'react';
import type { FieldListStore } from './field-list-store';
import { useCardOpen, useFieldWarning } from './use-field-list';

/**
 *     quiet ── the change begins to cost stored values ──▶ held ── the person folds ──▶ picked
 *       ◀──────────────────── the change costs nothing any more ────────────────────────┘
 *
 * Only `held` shows the card open by itself: nobody reads a warning in a card that is folded.
 */
type WarningFold = 'quiet' | 'held' | 'picked';

export const WARNING_FOLD_START: WarningFold = 'quiet';

export interface FieldCardFold {
  open: boolean;
  warning: FieldChangeWarning | null;
  setOpen(open: boolean): void;
}

export function useFieldCardFold(
  store: FieldListStore,
  key: string,
  draft: FieldDraft | null,
): FieldCardFold {
  const warning = useFieldWarning(store, key, draft);
  const isOpen = useCardOpen(store, key);
  const [fold, setFold] = useState(WARNING_FOLD_START);
  const now = !warning ? 'quiet' : fold === 'quiet' ? 'held' : fold;
  if (now !== fold) setFold(now);
  return {
    open: isOpen || now === 'held',
    warning,
    setOpen(open) {
      if (now === 'held') setFold('picked');
      store.getState().setOpen(key, open);
    },
  };
}
