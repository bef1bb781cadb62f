import { isFreeEscape } from '@velmora/core/web/escape-capture';
import { handOutWordsInUse } from '@velmora/core/web/hand-out-words';
import type { RowModal } from '@velmora/hooks/custom-data/row-modal/row-modal';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useEffect, useState } from 'react';
import { newestDialog } from '@velmora/ui/modal/use-dialog-keyboard';
import { useStore } from 'zustand';

/** Whether a dialog that the box opened over itself takes Escape. */
export function useRowModalBoxOpen(modal: RowModal): boolean {
  const isAsking = useStore(modal.close.store, ({ asking }) => asking);
  const isChangingTable = useStore(modal.tableChange.store, ({ open }) => open);
  const isConverting = useStore(modal.convert, ({ open }) => open);
  const showsHistory = useStore(modal.history, ({ isOpen }) => isOpen);
  const isSharing = useStore(modal.shareBox, ({ isOpen }) => isOpen);
  return isAsking || isChangingTable || isConverting || showsHistory || isSharing;
}

export interface RowModalEscape {
  onEscape(): void;
  /** Something over the box takes the key. */
  isTaken(): boolean;
  /** No other box stands above this one. */
  isTop?(): boolean;
}

/** Every box of a page hears the same press. The one on top closes only later, so the next one stays. */
export function useRowModalEscape(escape: RowModalEscape): void {
  const latest = useLatest(escape);
  const [dialogBelow] = useState(newestDialog);
  useEffect(() => {
    const hear = (event: KeyboardEvent) => {
      const { onEscape, isTaken, isTop } = latest.read();
      if (!isFreeEscape(event) || isTop?.() === false || isTaken()) return;
      // Such as one of the shell's, which hears the key only after this box.
      const newest = newestDialog();
      if (newest && newest !== dialogBelow) return;
      handOutWordsInUse();
      onEscape();
    };
    window.addEventListener('keydown', hear);
    return () => window.removeEventListener('keydown', hear);
  }, [latest, dialogBelow]);
}
