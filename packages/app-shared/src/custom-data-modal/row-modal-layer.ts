import type { RowToolBarStep } from '@velmora/core/custom-data/row/row-steps';
import type { RowModal } from '@velmora/hooks/custom-data/row-modal/row-modal';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useEffect, type RefObject } from 'react';

/** A box's place among the boxes that stand one above the other. */
export interface RowModalLayer {
  /** What the tool bar may offer. Null for all steps. */
  steps: readonly RowToolBarStep[] | null;
  isTop(): boolean;
  /** The box hands in the function that asks it to close, and null when it is taken off the page. */
  holdClose(requestClose: (() => Promise<void>) | null): void;
  /** The box opens above another one, and takes the keyboard from it. */
  takesFocus: boolean;
}

export function useRowModalLayer(
  layer: RowModalLayer | null,
  { close }: Pick<RowModal, 'close'>,
  card: RefObject<HTMLElement | null>,
): boolean {
  const latest = useLatest(layer);
  useEffect(() => {
    latest.read()?.holdClose(close.requestClose);
    return () => latest.read()?.holdClose(null);
  }, [latest, close]);

  const takesFocus = layer?.takesFocus === true;
  useEffect(() => {
    if (takesFocus) card.current?.focus({ preventScroll: true });
  }, [takesFocus, card]);
  return takesFocus;
}
