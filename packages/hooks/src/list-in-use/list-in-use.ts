import { createListeners } from '@velmora/core/async/listeners';
import { systemTimers, type Timers } from '@velmora/core/time/timers';
import type { PointerEvent } from 'react';
import { NOTHING_HELD, type HeldPlaces } from './order-around-held';

/** After a press or a key, the person may look at what they have done, and go on with the next item. */
const WORK_MS = 5000;
/** After a movement of the pointer or a turn of the wheel, the person may be about to press something. */
const AIM_MS = 1000;

/** Tells which items of a list must not move, from what the person does there. */
export interface ListInUse {
  /** For the element that scrolls the list. Each item in it has its id in `data-row-id`. */
  props: {
    ref(list: HTMLElement | null): void;
    onPointerDownCapture(): void;
    onKeyDownCapture(): void;
    onPointerMoveCapture(move: Pick<PointerEvent, 'clientX' | 'clientY'>): void;
    onWheelCapture(): void;
  };
  /** While an item is open in a dialog, the list behind it keeps its order. */
  setOpen(isOpen: boolean): void;
  /** All items while the person works in the list, and otherwise only those that they are in. */
  held(): HeldPlaces;
  /** Must be called when the list was not given its newest order, so that `onRest` tells when it can take that. */
  oweOrder(): void;
  /** Returns the function that unsubscribes the listener. */
  onRest(listener: () => void): () => void;
}

export function createListInUse(timers: Pick<Timers, 'now' | 'after'> = systemTimers): ListInUse {
  const rest = createListeners();
  let list: HTMLElement | null = null;
  let pointer = '';
  let busyUntil = 0;
  let isOpen = false;
  let isOrderOwed = false;
  let isWaiting = false;

  const isBusy = () => isOpen || timers.now() < busyUntil;
  const waitForRest = () => {
    if (!isOrderOwed || isWaiting || isOpen) return;
    isWaiting = true;
    timers.after(Math.max(0, busyUntil - timers.now()), () => {
      isWaiting = false;
      if (isBusy()) return waitForRest();
      isOrderOwed = false;
      rest.tell();
    });
  };
  const keepBusyFor = (ms: number, atLeast = 0) => {
    busyUntil = Math.max(atLeast, timers.now() + ms);
    waitForRest();
  };
  const work = () => keepBusyFor(WORK_MS);

  return {
    props: {
      ref(element) {
        list = element;
      },
      onPointerDownCapture: work,
      onKeyDownCapture: work,
      onPointerMoveCapture({ clientX, clientY }) {
        const place = `${clientX} ${clientY}`;
        // The browser also reports a movement when the items move under a resting pointer.
        if (place === pointer) return;
        pointer = place;
        keepBusyFor(AIM_MS, busyUntil);
      },
      // Whoever scrolls has finished with the items that they have changed.
      onWheelCapture: () => keepBusyFor(AIM_MS),
    },
    setOpen(open) {
      if (open === isOpen) return;
      isOpen = open;
      work();
    },
    held() {
      if (isBusy()) return { isHeld: () => true, firstInView: null };
      if (!list) return NOTHING_HELD;
      const inUse = new Set(
        [...list.querySelectorAll<HTMLElement>(IN_USE)].map(({ dataset }) => dataset.rowId),
      );
      return { isHeld: (id) => inUse.has(id), firstInView: firstInViewOf(list) };
    },
    oweOrder() {
      isOrderOwed = true;
      // Otherwise the person rests on an item, which keeps its place until they do something else.
      if (isBusy()) waitForRest();
    },
    onRest: rest.on,
  };
}

/** The pointer is on the item, or it contains the caret, the keyboard's focus or an open input. */
const IN_USE = '[data-row-id]:is(:hover, :has(:focus-visible), :has([aria-expanded=true]))';

function firstInViewOf(list: HTMLElement): string | null {
  if (list.scrollTop === 0) return null;
  const { top } = list.getBoundingClientRect();
  const items = [...list.querySelectorAll<HTMLElement>('[data-row-id]')];
  return items.find((item) => item.getBoundingClientRect().bottom > top)?.dataset.rowId ?? null;
}
