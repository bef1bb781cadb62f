import { isFreeEscape } from '@velmora/core/web/keyboard/escape-capture';
import { handOutWordsInUse } from '@velmora/core/web/keyboard/hand-out-words';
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

/** Every open box hears the same press of Escape, but only the one on top closes. */
export function useRowModalEscape(escape: RowModalEscape): void {
  const latest = useLatest(escape);
  const [dialogBelow] = useState(newestDialog);
  useEffect(() => {
    const hear = (event: KeyboardEvent) => {
      const { onEscape, isTaken, isTop } = latest.read();
      if (!isFreeEscape(event) || isTop?.() === false || isTaken()) return;
      // A dialog that opened over this box takes the key, but may hear it only after this.
      const newest = newestDialog();
      if (newest && newest !== dialogBelow) return;
      handOutWordsInUse();
      onEscape();
    };
    window.addEventListener('keydown', hear);
    return () => window.removeEventListener('keydown', hear);
  }, [latest, dialogBelow]);
}
