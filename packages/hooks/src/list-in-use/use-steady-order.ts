import { isSameList } from '@velmora/core/value/is-same-list';
import { useEffect, useState } from 'react';
import { createListInUse, LIST_TO_PICK_FROM, type ListInUse } from './list-in-use';
import { orderAroundHeld } from './order-around-held';

interface Drawn<Item> {
  items: readonly Item[];
  /** The newest list. */
  newest: readonly Item[];
  listKey: string;
}

export interface SteadyOrder<Item> {
  items: readonly Item[];
  /** For the element around the items. Each has its id in `data-row-id`. */
  props: ListInUse['props'];
}

/**
 * Keeps the items of a list in place while the person may be aiming at one of them, for example when messages arrive in
 * other chats. The pointer may come from anywhere in the window. If `listKey` changes, for example with a filter, this
 * is another list, which is shown in its own order at once.
 */
export function useSteadyOrder<Item extends { id: string }>(
  newest: readonly Item[],
  listKey = '',
): SteadyOrder<Item> {
  const [inUse] = useState(() => createListInUse(LIST_TO_PICK_FROM));
  const [drawn, setDrawn] = useState<Drawn<Item>>({ items: newest, newest, listKey });
  const follow = (before: Drawn<Item>): Drawn<Item> => ({
    items: before.listKey === listKey ? steadied(before.items, newest, inUse) : newest,
    newest,
    listKey,
  });
  const now = drawn.listKey === listKey && isSameList(drawn.newest, newest) ? drawn : follow(drawn);
  if (now !== drawn) setDrawn(now);

  useEffect(
    () =>
      inUse.onRest(() => setDrawn((last) => ({ ...last, items: steadied(last.items, last.newest, inUse) }))),
    [inUse],
  );
  useEffect(() => {
    const handleMove = ({ movementX, movementY }: PointerEvent) => {
      if (movementX !== 0 || movementY !== 0) inUse.aim();
    };
    const options = { capture: true, passive: true };
    window.addEventListener('pointermove', handleMove, options);
    return () => window.removeEventListener('pointermove', handleMove, options);
  }, [inUse]);
  return { items: now.items, props: inUse.props };
}

function steadied<Item extends { id: string }>(
  shown: readonly Item[],
  newest: readonly Item[],
  inUse: ListInUse,
): readonly Item[] {
  const ids = new Set(newest.map(({ id }) => id));
  const stillThere = shown.filter(({ id }) => ids.has(id));
  const items = orderAroundHeld(stillThere, newest, inUse.held());
  if (isSameList(items, newest)) return newest;
  inUse.notifyAtRest();
  return items;
}
