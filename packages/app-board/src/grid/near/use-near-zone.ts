import { followView } from '@velmora/app-shared/layout/rows-near-view/follow-view';
import { systemTimers } from '@velmora/core/time/timers';
import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';

/** Cards must be rendered before they are this near to the window. */
const NEAR_PX = 400;
/**
 * Up to this distance from the window, cards are rendered. It is more than `NEAR_PX`, so that not every scroll has to
 * render some.
 */
const DRAWN_PX = 800;

/** The distant cards above the window are measured again after the list has kept its width for this time. */
const STEADY_MS = 200;
/**
 * How many distant cards are measured again at most, starting with the nearest. Measuring all of a very long list would
 * block the page for a second.
 */
const MOST_OUTDATED = 240;

/** The last measured heights in pixels, by the keys of the cards. */
type CardHeights = ReadonlyMap<string, number>;

const NO_HEIGHTS: CardHeights = new Map();

/** The part of a list around the window, in pixels from the top of the list. */
export interface NearZone {
  top: number;
  bottom: number;
}

interface NearZoneOptions {
  keys: readonly string[];
  /** Everything on which the heights depend. Null for cards with a known height, which are not measured. */
  look: string | null;
}

/**
 * Follows which part of a list is near the window, and how tall its cards are. Each rendered card must have its key in
 * `data-card`.
 */
export function useNearZone({ keys, look }: NearZoneOptions) {
  const list = useRef<HTMLDivElement>(null);
  const [zone, setZone] = useState<NearZone>({ top: 0, bottom: DRAWN_PX });
  const [focused, setFocused] = useState<string | null>(null);
  const [heights, setHeights] = useState(NO_HEIGHTS);
  const [measuredLook, setMeasuredLook] = useState(look);
  if (look !== measuredLook) {
    setMeasuredLook(look);
    setHeights(NO_HEIGHTS);
  }
  /** The cards that must be rendered again, because they were measured at another width. Null if there are none. */
  const [outdated, setOutdated] = useState<ReadonlySet<string> | null>(null);
  const width = useRef(0);
  const stopWaiting = useRef(() => {});

  const drawnCards = () => [...list.current!.querySelectorAll<HTMLElement>('[data-card]')];

  // Cards below the window do not move anything in it, and are measured when they come near.
  const outdateCardsAbove = useEffectEvent(() => {
    const drawn = drawnCards();
    const firstInView = drawn.find((card) => card.getBoundingClientRect().bottom > 0);
    if (look === null || !firstInView) return;
    const place = keys.indexOf(firstInView.dataset.card!);
    const drawnKeys = new Set(drawn.map(({ dataset }) => dataset.card!));
    const above = keys.slice(Math.max(0, place - MOST_OUTDATED), Math.max(0, place));
    const far = above.filter((key) => !drawnKeys.has(key));
    if (far.length > 0) flushSync(() => setOutdated(new Set(far)));
  });
  const followWidth = useEffectEvent(({ offsetWidth }: HTMLElement) => {
    if (offsetWidth === 0 || offsetWidth === width.current) return;
    const isFirst = width.current === 0;
    width.current = offsetWidth;
    if (isFirst) return;
    stopWaiting.current();
    stopWaiting.current = systemTimers.after(STEADY_MS, () => outdateCardsAbove());
  });
  useEffect(() => () => stopWaiting.current(), []);

  const measure = useEffectEvent(() => {
    const cards = drawnCards();
    if (look === null || cards.length === 0) return;
    followWidth(cards[0]!);
    if (outdated) setOutdated(null);
    const changed = cards
      .map((card) => [card.dataset.card!, card.offsetHeight] as const)
      .filter(([key, height]) => height > 0 && height !== heights.get(key));
    if (changed.length === 0) return;
    const next = new Map(heights);
    for (const [key, height] of changed) next.set(key, height);
    if (next.size > 2 * keys.length) {
      const drawn = new Set(keys);
      for (const key of next.keys()) if (!drawn.has(key)) next.delete(key);
    }
    setHeights(next);
  });

  const follow = useEffectEvent(() => {
    const box = list.current?.getBoundingClientRect();
    if (!box?.height) return;
    const [top, bottom] = [-box.top, window.innerHeight - box.top];
    const isDrawn =
      Math.max(top - NEAR_PX, 0) >= zone.top && Math.min(bottom + NEAR_PX, box.height) <= zone.bottom;
    if (!isDrawn) setZone({ top: Math.max(top - DRAWN_PX, 0), bottom: bottom + DRAWN_PX });
    // A focused card that is removed from the page would lose the focus.
    const card = document.activeElement?.closest<HTMLElement>('[data-card]');
    setFocused(card && list.current!.contains(card) ? card.dataset.card! : null);
  });

  useLayoutEffect(() => {
    // oxlint-disable-next-line react/set-state-in-effect -- only a drawn card can be measured
    measure();
    follow();
  });
  // A card grows when its pictures have loaded, for example.
  useEffect(() => {
    const sizes = new ResizeObserver(() => flushSync(() => measure()));
    // This waits for the next frame, because observing a card while sizes are being reported causes an error event.
    const frame = requestAnimationFrame(() => {
      for (const card of drawnCards()) sizes.observe(card);
    });
    return () => {
      cancelAnimationFrame(frame);
      sizes.disconnect();
    };
  });
  useEffect(() => followView(() => follow()), []);

  return { list, heights, outdated, zone, focused };
}
