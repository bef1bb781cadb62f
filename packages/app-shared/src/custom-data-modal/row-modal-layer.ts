import type { RowToolBarStep } from '@velmora/core/custom-data/row/row-steps';
import type { StackedDialog } from '@velmora/hooks/custom-data/linked-rows/linked-row-stack';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useEffect, type RefObject } from 'react';

/** The position of a row's dialog among those that are open above each other. */
export interface RowModalLayer {
  /** The toolbar buttons that may be shown. Null for all of them. */
  steps: readonly RowToolBarStep[] | null;
  isTop(): boolean;
  /** Called when the dialog is mounted, and with null when it is unmounted. */
  hold(dialog: StackedDialog | null): void;
  /** True if the dialog opens above another one and must get the focus. */
  takesFocus: boolean;
}

export function useRowModalLayer(
  layer: RowModalLayer | null,
  { requestClose, readAgain }: StackedDialog,
  card: RefObject<HTMLElement | null>,
): void {
  const latest = useLatest(layer);
  useEffect(() => {
    latest.read()?.hold({ requestClose, readAgain });
    return () => latest.read()?.hold(null);
  }, [latest, requestClose, readAgain]);

  const takesFocus = layer?.takesFocus === true;
  useEffect(() => {
    if (takesFocus) card.current?.focus({ preventScroll: true });
  }, [takesFocus, card]);
}
