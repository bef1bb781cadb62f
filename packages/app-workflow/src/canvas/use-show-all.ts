import type { CanvasView } from '@velmora/core/workflow/graph/canvas-view';
import { noteSize } from '@velmora/core/workflow/graph/sticky-notes';
import { CARD } from '@velmora/core/workflow/layout/card-sizing';
import { useReactFlow, useReactFlowStoreApi } from '@xyflow/react';
import { useCallback } from 'react';
import { NAME_BAND } from './canvas-blocks';
import type { Rectangle } from './connections/rectangles';
import type { ShownCard, ShownCardsStore } from './shown-cards';
import { viewOfAll } from './view-of-all';

/** The first cards of an empty workflow are shown at their normal size, whatever was on the canvas before. */
const NORMAL_VIEW: CanvasView = { x: 0, y: 0, zoom: 1 };

/** Returns a function that moves the view so that the whole graph is visible. */
export function useShowAll(shown: ShownCardsStore): () => void {
  const { optionsStore } = useReactFlowStoreApi();
  const { setViewport } = useReactFlow();
  return useCallback(() => {
    const { cards } = shown.getState();
    const { domNode } = optionsStore.getState();
    if (!domNode) return;
    if (cards.length === 0) return void setViewport(NORMAL_VIEW);
    const place = domNode.getBoundingClientRect();
    const controls = [...domNode.closest('.workflow-canvas')!.querySelectorAll('[data-over-canvas]')]
      .map((control) => control.getBoundingClientRect())
      .filter(({ width }) => width > 0)
      .map(({ left, right, top, bottom }) => ({
        left: left - place.left,
        right: right - place.left,
        top: top - place.top,
        bottom: bottom - place.top,
      }));
    void setViewport(viewOfAll(cards.map(rectangleOf), place, controls));
  }, [shown, optionsStore, setViewport]);
}

/** Includes the name below a card. */
function rectangleOf({ type, position: { x, y }, data }: ShownCard): Rectangle {
  const isNote = type === 'sticky';
  const { width, height } = isNote ? noteSize(data.node.parameters) : CARD;
  return {
    left: x,
    right: x + width,
    top: y,
    bottom: y + height + (isNote ? 0 : NAME_BAND.gap + NAME_BAND.height),
  };
}
