/*
 * Builds a function that arranges the nodes again with layoutGraph. Everything is read when it is
 * called: the graph and the handle counts come from the graph store, and the measured sizes and
 * the selection from the displayed cards. Sizes and counts are keyed by node name, because
 * layoutGraph asks for them by name.
 */
import { CARD, ONE_HANDLE_EACH } from '@velmora/core/workflow/layout/card-sizing';
import { layoutGraph } from '@velmora/core/workflow/layout/graph-layout';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import type { GraphStore } from '@velmora/hooks/workflow/graph/graph-store';
import { useState } from 'react';
import { handleCounts } from '../nodes/handle-counts';
import { pickedNames, type ShownCardsStore } from '../shown-cards';

export interface TidyUpParts {
  graph: GraphStore;
  editable: boolean;
  shown: ShownCardsStore;
}

/**
 * Handles 「整理排版」 for the selected nodes, or for all if none are selected. One undo reverts it, and the view does not
 * move.
 */
export function useTidyUp(parts: TidyUpParts): () => void {
  const latest = useLatest(parts);
  const [tidy] = useState(() => () => {
    const { graph, editable, shown } = latest.read();
    if (!editable) return;
    const { graph: held, nodes: cards, edit } = graph.getState();
    const counts = new Map(cards.map((card) => [card.data.node.name, handleCounts(card)]));
    // Width and height fall back separately to those of CARD, so a card that is not measured yet
    // still gets a usable size.
    const sizes = new Map(
      shown
        .getState()
        .cards.map(({ data, measured }) => [
          data.node.name,
          { width: measured?.width ?? CARD.width, height: measured?.height ?? CARD.height },
        ]),
    );
    const tidied = layoutGraph(
      held,
      pickedNames(shown.getState()),
      (name) => sizes.get(name) ?? CARD,
      (name) => counts.get(name) ?? ONE_HANDLE_EACH,
    );
    // Getting the same graph object back means that nothing changed. edit is then skipped, so
    // there is no change to undo.
    if (tidied !== held) edit(tidied);
  });
  return tidy;
}
