import { createListeners } from '@velmora/core/async/listeners';
import { systemTimers, type Timers } from '@velmora/core/time/timers';
import { lastAct } from '@velmora/core/web/press/at-press';
import type { PointerEvent } from 'react';
import { NOTHING_HELD, type HeldPlaces } from './order-around-held';

/** After a movement of the pointer or a turn of the wheel, the person may be about to press something. */
const AIM_MS = 1000;

interface ListUse {
  /** How long the items stay in place after a press or a key, so that the person can go on with the next one. */
  workMs: number;
  /** Whether an item with the focus keeps its place, because the next key belongs to it. */
  keepsFocus: boolean;
}

/** For a list in which the items themselves are edited. */
const LIST_TO_EDIT: ListUse = { workMs: 5000, keepsFocus: true };
/** For a list from which the person only picks. An item that moves keeps the focus. */
export const LIST_TO_PICK_FROM: ListUse = { workMs: AIM_MS, keepsFocus: false };

/** Observes what the person does in a list, and tells which of its items must not move. */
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
  /** Call this when the pointer moves outside of the list and may be on its way to an item. */
  aim(): void;
  /** Call this when an item is opened in a dialog, and when that is closed. The list behind it keeps its order. */
  setOpen(isOpen: boolean): void;
  /** Call this when the person changes the whole list, for example with a Bulk Change. All items may then move at once. */
  release(): void;
  isBusy(): boolean;
  /**
   * For a list that can only take its newest order as a whole: whether it may do so now. Otherwise `onRest` tells when.
   * While the pointer rests on an item, that is after some seconds.
   */
  mayMoveAll(): boolean;
  /** The items that must not move: all while the person works in the list, and otherwise only those that they use. */
  held(): HeldPlaces;
  /** Call this if the list was not given its newest order. The `onRest` listeners are then called when it can be. */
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
  /** Whether the pointer has moved over the list. A pointer that was merely left there points at nothing. */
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
    // If the list is not busy, only the items in use were held back. They keep their places until the person goes on.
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
      // A person who scrolls has finished with the items that they have changed.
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
      // A picture that is being uploaded into an item would be lost if the item came into another group.
      const inUse = ['[aria-expanded=true]', '[aria-busy=true]'];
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
