import type { FieldChangeWarning } from '@velmora/core/custom-table/field-editor/field-change-warning';
import type { FieldDraft } from '@velmora/core/custom-table/field-editor/field-draft';
import { useState } from 'react';
import type { FieldListStore } from './field-list-store';
import { useCardOpen, useFieldWarning } from './use-field-list';

/**
 * Whether a card opens itself because of its warning:
 * - `quiet`: the change deletes no stored values.
 * - `held`: the change would delete values. The card is open, because otherwise nobody would see the warning.
 * - `picked`: the person has collapsed or opened the card since, which counts until there is nothing to warn of.
 */
type WarningFold = 'quiet' | 'held' | 'picked';

const WARNING_FOLD_START: WarningFold = 'quiet';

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
