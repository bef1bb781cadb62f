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

/** False inside a distant section. Its blocks are not watched, because that costs a little in every frame. */
const InsideLiveBlock = createContext(true);

interface BlockItemsProps<Item> {
  block: ListBlock<Item>;
  drawItem: (item: Item, index: number) => ReactNode;
}

export interface LazyBlockProps<Item> extends BlockItemsProps<Item> {
  /** In pixels. */
  guessedHeight: number;
  /** Among the blocks that are not rendered yet, the one with the highest place comes first. */
  place: number;
  /** Whether it must be rendered and laid out now, wherever the list is scrolled to. */
  isNeeded: boolean;
  backlog: DrawBacklog;
  nearness: NearnessWatch;
}

/**
 * One block of a message list. Only the blocks near the view cost much:
 *
 *     far, not rendered yet   an empty box with a guessed height, rendered when the page is idle
 *     far, rendered           in the page for the Find Bar, but not laid out; updated only when its items change
 *     near, or needed         laid out, and updated with every change of the list's props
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
  // The first guess is kept, because a change of `containIntrinsicHeight` would stop the browser's scroll anchoring,
  // and the view would jump.
  const [height] = useState(guessedHeight);
  const isWatched = use(InsideLiveBlock);
  const isLive = isNeeded || (isWatched && isNear);
  if (isLive && !isDrawn) setDrawn(true);

  useEffect(() => (isWatched ? nearness.watch(box.current!, setNear) : undefined), [nearness, isWatched]);

  useEffect(() => {
    // This is a transition, so that a key press never waits for it.
    return isDrawn ? undefined : backlog.add(place, () => startTransition(() => setDrawn(true)));
  }, [backlog, place, isDrawn]);

  return (
    <div
      ref={box}
      // This keeps the messages' margins inside the block, as `content-visibility` does, so that its height is the same
      // with and without it.
      className="flow-root"
      style={{
        contentVisibility: isLive ? undefined : 'auto',
        containIntrinsicHeight: `auto ${height}px`,
        // The browser must anchor the scroll position to a message, not to an empty box whose height is only guessed.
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

// `memo` loses the type parameter.
const BlockItems = memo(
  ItemsOfBlock,
  (old, next) => old.block === next.block && (!next.isLive || old.drawItem === next.drawItem),
) as typeof ItemsOfBlock;
