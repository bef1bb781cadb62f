import { showNodes, type CanvasCard } from '@velmora/core/workflow/graph/canvas-cards';
import type { GraphStore } from '@velmora/hooks/workflow/graph/graph-store';
import type { Node } from '@xyflow/react';
import { createStore, type StoreApi } from 'zustand/vanilla';

/** A card with what React Flow adds to it: its pick, its measured size, and where a drag has taken it. */
export type ShownCard = CanvasCard & Pick<Node, 'selected' | 'measured' | 'dragging'>;

export interface ShownCards {
  cards: readonly ShownCard[];
}

export type ShownCardsStore = StoreApi<ShownCards>;

export const createShownCards = (graph: GraphStore): ShownCardsStore =>
  createStore<ShownCards>(() => ({ cards: graph.getState().nodes }));

/** Keeps the cards on screen in step with the graph until the returned function is called. */
export function followGraph(shown: ShownCardsStore, graph: GraphStore): () => void {
  const take = (nodes: readonly CanvasCard[]) =>
    shown.setState(({ cards }) => ({ cards: showNodes(cards, nodes) }));
  take(graph.getState().nodes);
  return graph.subscribe((now, before) => {
    // A copy of a workflow has nodes of the same ids, of which nobody has picked any yet.
    if (now.loadCount !== before.loadCount) pickCards(shown, () => false);
    if (now.nodes !== before.nodes) take(now.nodes);
  });
}

export const pickedNames = ({ cards }: ShownCards): string[] =>
  cards.filter(({ selected }) => selected).map(({ data }) => data.node.name);

/** Picks exactly these cards. A card whose pick stays as it was is not drawn again. */
export const pickCards = (shown: ShownCardsStore, isPicked: (name: string) => boolean): void =>
  shown.setState(({ cards }) => ({
    cards: cards.map((card) => {
      const selected = isPicked(card.data.node.name);
      return (card.selected ?? false) === selected ? card : { ...card, selected };
    }),
  }));
