import type { CanvasCard } from '@velmora/core/workflow/graph/canvas-cards';
import type { Point } from '@velmora/core/workflow/graph/canvas-view';
import { CARD } from '@velmora/core/workflow/layout/card-sizing';
import { createContext, use, useMemo, useSyncExternalStore } from 'react';
import { grown, overlap, rectangleBetween, type Block, type Rectangle } from './connections/rectangles';

/** The size of the text below a card, with the name and the type of the node. */
export const NAME_BAND = { width: 160, height: 36, gap: 12 };

/**
 * How far a connection can run outside of the rectangle between its two ends: it avoids cards up to 160 away, and
 * passes them at a distance of at most the width of a name. Cards further away cannot affect it.
 */
const REACH = 360;

type PlacedCard = Pick<CanvasCard, 'id' | 'type' | 'position'>;

export interface BlocksWatch {
  subscribe(onChange: () => void): () => void;
  /** Returns the same list until one of its blocks changes. */
  read(): readonly Block[];
}

export type CanvasBlocks = ReturnType<typeof createCanvasBlocks>;

/**
 * The rectangles that the connections of a canvas avoid. A connection is only notified of changes near it. Otherwise
 * every connection of a large workflow would be calculated again at each frame of a drag.
 */
export function createCanvasBlocks() {
  let placed = new Map<string, { card: PlacedCard; blocks: readonly Block[] }>();
  const watchers = new Set<{ region: Rectangle; onChange: () => void }>();

  return {
    /** Updates the rectangles to the current cards, including those that are being dragged. */
    update(cards: readonly PlacedCard[]) {
      const before = placed;
      const moved: Block[] = [];
      placed = new Map();
      for (const card of cards) {
        if (card.type === 'sticky') continue;
        const held = before.get(card.id);
        const isUnmoved =
          held && held.card.position.x === card.position.x && held.card.position.y === card.position.y;
        const now = isUnmoved ? held : { card, blocks: blocksOf(card) };
        placed.set(card.id, now);
        if (!isUnmoved) moved.push(...now.blocks, ...(held?.blocks ?? []));
      }
      for (const [id, { blocks }] of before) if (!placed.has(id)) moved.push(...blocks);

      if (moved.length === 0) return;
      for (const { region, onChange } of watchers)
        if (moved.some((block) => overlap(block, region))) onChange();
    },

    watch(region: Rectangle): BlocksWatch {
      let readFrom: typeof placed | null = null;
      let held: readonly Block[] = [];
      return {
        subscribe(onChange) {
          const watcher = { region, onChange };
          watchers.add(watcher);
          return () => void watchers.delete(watcher);
        },
        read() {
          if (readFrom === placed) return held;
          readFrom = placed;
          const near: Block[] = [];
          for (const { blocks } of placed.values())
            for (const block of blocks) if (overlap(block, region)) near.push(block);
          const isSame = near.length === held.length && near.every((block, at) => block === held[at]);
          if (!isSame) held = near;
          return held;
        },
      };
    },
  };
}

export function blocksOf({ id: nodeId, position: { x, y } }: Pick<PlacedCard, 'id' | 'position'>): Block[] {
  const bottom = y + CARD.height;
  const middle = x + CARD.width / 2;
  const top = bottom + NAME_BAND.gap;
  return [
    { nodeId, kind: 'card', left: x, right: x + CARD.width, top: y, bottom },
    {
      nodeId,
      kind: 'name',
      left: middle - NAME_BAND.width / 2,
      right: middle + NAME_BAND.width / 2,
      top,
      bottom: top + NAME_BAND.height,
    },
  ];
}

export const CanvasBlocksContext = createContext<CanvasBlocks | null>(null);

/** Returns the blocks that can affect a connection between two points. */
export function useCanvasBlocks(from: Point, to: Point): readonly Block[] {
  const blocks = use(CanvasBlocksContext)!;
  const { left, right, top, bottom } = grown(rectangleBetween(from, to), REACH);
  const watch = useMemo(() => blocks.watch({ left, right, top, bottom }), [blocks, left, right, top, bottom]);
  return useSyncExternalStore(watch.subscribe, watch.read);
}
