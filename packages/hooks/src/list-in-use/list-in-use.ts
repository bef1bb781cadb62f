import { createListeners } from '@velmora/core/async/listeners';
import { systemTimers, type Timers } from '@velmora/core/time/timers';
import { lastAct } from '@velmora/core/web/press/at-press';
import type { PointerEvent } from 'react';
import { NOTHING_HELD, type HeldPlaces } from './order-around-held';

/** After a movement of the pointer or a turn of the wheel, the person may be about to press something. */
const AIM_MS = 1000;

interface ListUse {
  /** How long the person may still look at what they have done, or go on with the next item, after a press or a key. */
  workMs: number;
  /** Whether an item with the focus keeps its place, because the next key belongs to it. */
  keepsFocus: boolean;
}

/** A list whose items are changed where they stand. */
export const LIST_TO_EDIT: ListUse = { workMs: 5000, keepsFocus: true };
/** A list from which the person only picks. An item that rises takes the focus along. */
export const LIST_TO_PICK_FROM: ListUse = { workMs: AIM_MS, keepsFocus: false };

/** Tells which items of a list must not move, from what the person does there. */
export interface ListInUse {
  /** For the element that scrolls the list. Each item in it has its id in `data-row-id`. */
  props: {
    ref(list: HTMLElement | null): void;
    onPointerDownCapture(): void;
    onKeyDownCapture(): void;
    onPointerMoveCapture(move: Pick<PointerEvent, 'movementX' | 'movementY'>): void;
    onPointerLeave(): void;
    onWheelCapture(): void;
  };
  /** Called when the pointer moves outside the list too, if it may be on its way to an item. */
  aim(): void;
  /** While an item is open in a dialog, the list behind it keeps its order. */
  setOpen(isOpen: boolean): void;
  /** Called when the person changes the whole list, whose items may then move at once. */
  release(): void;
  isBusy(): boolean;
  /**
   * For a list that can only take its newest order as a whole: whether it may do so now. Otherwise `onRest` tells when.
   * While the pointer rests on an item, that is after some seconds.
   */
  mayMoveAll(): boolean;
  /** All items while the person works in the list, and otherwise only those that they are in. */
  held(): HeldPlaces;
  /** Must be called when the list was not given its newest order, so that `onRest` tells when it can take that. */
  notifyAtRest(): void;
  /** Returns the function that unsubscribes the listener. */
  onRest(listener: () => void): () => void;
}

export function createListInUse(
  { workMs, keepsFocus }: ListUse = LIST_TO_EDIT,
  timers: Pick<Timers, 'now' | 'after'> = systemTimers,
): ListInUse {
  const rest = createListeners();
  let list: HTMLElement | null = null;
  /** A pointer that has only been left above the list points at nothing. */
  let isPointed = false;
  let busyUntil = 0;
  let isOpen = false;
  let isOrderOwed = false;
  let cancelWait = () => {};
  let isKeptInView = false;
  /** Whether the newest order has already waited for a pointer that rests on an item. */
  let hasWaited = false;

  const isBusy = () => isOpen || timers.now() < busyUntil;
  const waitForRest = () => {
    cancelWait();
    if (!isOrderOwed || isOpen) return;
    cancelWait = timers.after(busyUntil - timers.now(), () => {
      isOrderOwed = false;
      rest.tell();
    });
  };
  const keepBusyFor = (ms: number, atLeast = 0) => {
    busyUntil = Math.max(atLeast, timers.now() + ms);
    waitForRest();
  };
  /**
   * Scrolls before the next paint if items above have been added or removed until then. The browser does so only for
   * some changes of a list.
   */
  const keepInView = (item: HTMLElement) => {
    // The groups of a list may be changed one after another, and the first measured place counts.
    if (isKeptInView) return;
    isKeptInView = true;
    const { top } = item.getBoundingClientRect();
    requestAnimationFrame(() => {
      isKeptInView = false;
      const box = scrolledBoxOf(item);
      const moved = item.getBoundingClientRect().top - top;
      // An item that somebody has moved far away is not followed.
      if (box && item.isConnected && Math.abs(moved) < box.clientHeight) box.scrollTop += moved;
    });
  };
  const work = () => keepBusyFor(workMs);
  const aim = () => keepBusyFor(AIM_MS, busyUntil);
  const notifyAtRest = () => {
    isOrderOwed = true;
    // Otherwise the person rests on an item, which keeps its place until they do something else.
    if (isBusy()) waitForRest();
  };

  return {
    props: {
      ref(element) {
        list = element;
      },
      onPointerDownCapture: work,
      onKeyDownCapture: work,
      onPointerMoveCapture({ movementX, movementY }) {
        // The browser also reports a movement when the items move under a resting pointer.
        if (movementX === 0 && movementY === 0) return;
        isPointed = true;
        aim();
      },
      onPointerLeave() {
        isPointed = false;
        aim();
      },
      // Whoever scrolls has finished with the items that they have changed.
      onWheelCapture: () => keepBusyFor(AIM_MS),
    },
    aim,
    setOpen(open) {
      if (open === isOpen) return;
      isOpen = open;
      work();
    },
    release() {
      isPointed = false;
      keepBusyFor(0);
    },
    isBusy,
    held() {
      if (isBusy()) return { isHeld: () => true, firstInView: undefined };
      if (!list) return NOTHING_HELD;
      const inUse = ['[aria-expanded=true]'];
      if (isPointed) inUse.push(':hover');
      // After a press of the pointer, a button may still have the focus, although the person has gone on.
      if (keepsFocus) inUse.push(lastAct().isKey ? ':focus' : ':is(input, textarea):focus');
      const items = [...list.querySelectorAll(inUse.join())].flatMap((part) => itemOf(part) ?? []);
      const first = firstInViewOf(list);
      if (first) keepInView(items[0] ?? first);
      const held = new Set(items.map(({ dataset }) => dataset.rowId));
      return { isHeld: (id) => held.has(id), firstInView: first?.dataset.rowId };
    },
    mayMoveAll() {
      const rests = isPointed && list?.querySelector(':is([data-row-id], [data-event-id]):hover');
      if (rests && !hasWaited) {
        hasWaited = true;
        work();
      }
      if (isBusy()) {
        notifyAtRest();
        return false;
      }
      hasWaited = false;
      return true;
    },
    notifyAtRest,
    onRest: rest.on,
  };
}

const itemOf = (part: Element) => part.closest<HTMLElement>('[data-row-id]');

function scrolledBoxOf(item: HTMLElement): HTMLElement | null {
  let box: HTMLElement | null = item;
  while (box && box.scrollTop === 0) box = box.parentElement;
  return box;
}

/** Returns undefined if the list is not scrolled. */
function firstInViewOf(list: HTMLElement): HTMLElement | undefined {
  const box = scrolledBoxOf(list);
  if (!box) return undefined;
  const { top } = box.getBoundingClientRect();
  const items = [...list.querySelectorAll<HTMLElement>('[data-row-id]')];
  return items.find((item) => item.getBoundingClientRect().bottom > top);
}
