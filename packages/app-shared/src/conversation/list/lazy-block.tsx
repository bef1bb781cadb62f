import type { ListBlock } from '@velmora/core/conversation/screen/list-blocks';
import {
  createContext,
  memo,
  use,
  startTransition,
  useEffect,
  useRef,
  useState,
  type ReactNode,
} from 'react';
import type { DrawBacklog } from './draw-backlog';
import type { NearnessWatch } from './nearness-watch';

/** Watching a block costs a little in every frame, so those inside a far block are not watched. */
const InsideLiveBlock = createContext(true);

interface BlockItemsProps<Item> {
  block: ListBlock<Item>;
  drawItem: (item: Item, index: number) => ReactNode;
}

export interface LazyBlockProps<Item> extends BlockItemsProps<Item> {
  /** In pixels. */
  guessedHeight: number;
  /** Of the blocks that wait in the backlog, the one with the highest place is drawn first. */
  place: number;
  /** It must be drawn and laid out now, wherever the list is scrolled to. */
  isNeeded: boolean;
  backlog: DrawBacklog;
  nearness: NearnessWatch;
}

/**
 * One block of a message list. Only the blocks near the view cost anything:
 *
 *     far, not drawn yet   an empty box of a guessed height, filled when the page is idle
 *     far, drawn           in the page for the Find Bar, but not laid out; redrawn only when its items change
 *     near, or needed      laid out, and kept up to date with everything that the list is handed
 */
export function LazyBlock<Item>({
  block,
  drawItem,
  guessedHeight,
  place,
  isNeeded,
  backlog,
  nearness,
}: LazyBlockProps<Item>) {
  const box = useRef<HTMLDivElement>(null);
  const [isNear, setNear] = useState(false);
  const [isDrawn, setDrawn] = useState(isNeeded);
  // Always the first guess: a change of `containIntrinsicHeight` would stop the browser's scroll anchoring, and the
  // view would jump.
  const [height] = useState(guessedHeight);
  const isWatched = use(InsideLiveBlock);
  const isLive = isNeeded || (isWatched && isNear);
  if (isLive && !isDrawn) setDrawn(true);

  useEffect(() => (isWatched ? nearness.watch(box.current!, setNear) : undefined), [nearness, isWatched]);

  useEffect(() => {
    // As a transition, so that a key press never waits for it.
    return isDrawn ? undefined : backlog.add(place, () => startTransition(() => setDrawn(true)));
  }, [backlog, place, isDrawn]);

  return (
    <div
      ref={box}
      // Keeps its messages' margins inside, as `content-visibility` does, so that it is as high either way.
      className="flow-root"
      style={{
        contentVisibility: isLive ? undefined : 'auto',
        containIntrinsicHeight: `auto ${height}px`,
        // The browser must anchor the scroll position to a message, never to a box whose height is only guessed.
        overflowAnchor: isDrawn ? undefined : 'none',
      }}
    >
      <InsideLiveBlock value={isLive}>
        {isDrawn ? (
          <BlockItems block={block} drawItem={drawItem} isLive={isLive} />
        ) : (
          <div style={{ height }} />
        )}
      </InsideLiveBlock>
    </div>
  );
}

function ItemsOfBlock<Item>({ block, drawItem }: BlockItemsProps<Item> & { isLive: boolean }): ReactNode {
  return block.items.map((item, place) => drawItem(item, block.start + place));
}

// `memo` forgets the type parameter.
const BlockItems = memo(
  ItemsOfBlock,
  (old, next) => old.block === next.block && (!next.isLive || old.drawItem === next.drawItem),
) as typeof ItemsOfBlock;
