/*
 * Chooses the pane to show when the address names one the form lacks, and corrects the address.
 * The replacement is worked out during render, then an effect tells the correction object what is
 * on the screen, and later requests to open a pane are compared with that.
 */
import { useEffect, useState } from 'react';
import { useLatest } from '../../../shared/use-latest';

type WritePane<Pane> = (pane: Pane) => void;

/** If the address names a pane that this form does not have, the form shows `fallback`. */
export function usePaneCorrection<Pane extends string>(form: {
  pane: Pane;
  drawn: readonly Pane[];
  fallback: Pane;
  replacePane: WritePane<Pane>;
  openPane: WritePane<Pane>;
}) {
  const { pane, drawn, fallback } = form;
  const latest = useLatest(form);
  const [correction] = useState(() => createPaneCorrection(fallback));
  const shownPane = paneCorrectionOf(drawn, pane, fallback) ?? pane;

  useEffect(
    () => correction.see(pane, shownPane, latest.read().replacePane),
    [correction, latest, pane, shownPane],
  );

  return {
    shownPane,
    openFallback: () => correction.openFallback(latest.read().openPane),
    openPane: (next: Pane) => correction.open(next, latest.read().openPane),
  };
}

export function paneCorrectionOf<Pane>(drawn: readonly Pane[], pane: Pane, fallback: Pane): Pane | null {
  return drawn.includes(pane) ? null : fallback;
}

export function createPaneCorrection<Pane>(fallback: Pane) {
  // The wrong pane that was already replaced, so that seeing it again does not replace the address
  // twice. A valid pane clears it.
  let corrected: Pane | null = null;
  let onScreen = fallback;

  function open(pane: Pane, openPane: WritePane<Pane>): void {
    // Compares with the screen, not the address: if `x` is shown as fallback `a`, opening `a` does
    // nothing.
    if (pane !== onScreen) openPane(pane);
  }

  return {
    /** Replaces the wrong address in the browser history, so that Back does not return to it. */
    see(pane: Pane, shownPane: Pane, replacePane: WritePane<Pane>): void {
      onScreen = shownPane;
      if (shownPane === pane) corrected = null;
      else if (pane !== corrected) {
        corrected = pane;
        replacePane(fallback);
      }
    },
    open,
    openFallback: (openPane: WritePane<Pane>) => open(fallback, openPane),
  };
}
