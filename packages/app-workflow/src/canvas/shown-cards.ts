import { showNodes, type CanvasCard } from '@velmora/core/workflow/graph/canvas-cards';
import type { GraphStore } from '@velmora/hooks/workflow/graph/graph-store';
import type { Node } from '@xyflow/react';
import { createStore, type StoreApi } from 'zustand/vanilla';

/**
 * A card with the data that React Flow adds: whether it is selected, its measured size, and its position during a drag.
 */
export type ShownCard = CanvasCard & Pick<Node, 'selected' | 'measured' | 'dragging'>;

export interface ShownCards {
  cards: readonly ShownCard[];
}

export type ShownCardsStore = StoreApi<ShownCards>;

export const createShownCards = (graph: GraphStore): ShownCardsStore =>
  createStore<ShownCards>(() => ({ cards: graph.getState().nodes }));

/** Updates the cards on the screen whenever the graph changes. Returns the function that stops this. */
export function followGraph(shown: ShownCardsStore, graph: GraphStore): () => void {
  const update = (nodes: readonly CanvasCard[]) =>
    shown.setState(({ cards }) => ({ cards: showNodes(cards, nodes) }));
  update(graph.getState().nodes);
  return graph.subscribe((now, before) => {
    // A copy of a workflow has nodes with the same ids, which must not be selected yet.
    if (now.loadCount !== before.loadCount) pickCards(shown, () => false);
    if (now.nodes !== before.nodes) update(now.nodes);
  });
}

export const pickedNames = ({ cards }: ShownCards): string[] =>
  cards.filter(({ selected }) => selected).map(({ data }) => data.node.name);

/** Selects exactly these cards. Cards whose selection does not change are not rendered again. */
export const pickCards = (shown: ShownCardsStore, isPicked: (name: string) => boolean): void =>
  shown.setState(({ cards }) => ({
    cards: cards.map((card) => {
      const selected = isPicked(card.data.node.name);
      return (card.selected ?? false) === selected ? card : { ...card, selected };
    }),
  }));
