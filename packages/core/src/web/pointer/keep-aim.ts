import { isSameSubject, pressedSubject } from './pressed-subject';

/** A person needs at least this time to notice a change and to react to it. */
const UNSEEN_MS = 250;
/** After a click, a key press or a turn of the wheel, all changes within this time count as caused by the person. */
const OWN_CHANGE_MS = 500;
/** If the pointer moves further than this after a change, the person is aiming at something else. */
const SAME_AIM_PX = 3;

/**
 * The control under the pointer, or else the card or row around it, if that can be pressed anywhere. Such a card may
 * have no role, so it is recognised by its cursor.
 */
function aimedSubject(target: Element): Element | null {
  const control = pressedSubject(target);
  let area: Element | null = null;
  let at: Element | null = target;
  while (at && getComputedStyle(at).cursor === 'pointer') {
    area = at;
    at = at.parentElement;
  }
  return area && control?.contains(area) ? area : control;
}

/**
 * What arrives late, such as a picture, the body of a row or a colleague's message, moves what is around it. A person
 * who presses at that moment would press something else than they saw. Such a press has no effect.
 */
export function keepAim(page: Window): () => void {
  const pointer = { x: 0, y: 0 };
  /** The control or row under the pointer. */
  let aimed: Element | null = null;
  /** What the person still believes to be under the pointer, with the times of the first and last change since then. */
  let gone: { subject: Element; first: number; last: number; x: number; y: number } | undefined;
  let lastActionAt = -OWN_CHANGE_MS;
  let isBlocked = false;

  const hasMovedAway = (element: Element) => {
    // An element that was removed or hidden, such as a closed menu, has no box.
    const box = element.getClientRects().length > 0 && element.getBoundingClientRect();
    if (!box) return false;
    const { x, y } = pointer;
    return x < box.left || x > box.right || y < box.top || y > box.bottom;
  };
  const noteUnderPointer = (target: Element | null, at: number) => {
    const isOwn = at - lastActionAt < OWN_CHANGE_MS;
    // A row may show buttons under the pointer. That is no change, because the row itself is still there.
    if (!isOwn && aimed && hasMovedAway(aimed)) {
      const isUnseen = gone && at - gone.last < UNSEEN_MS;
      gone = isUnseen ? { ...gone!, last: at } : { subject: aimed, first: at, last: at, ...pointer };
    }
    aimed = target && aimedSubject(target);
  };

  const noteShifts = (shifts: PerformanceEntryList) => {
    const last = shifts.at(-1);
    if (last) noteUnderPointer(page.document.elementFromPoint(pointer.x, pointer.y), last.startTime);
  };
  const observer = new PerformanceObserver((shifts) => noteShifts(shifts.getEntries()));
  observer.observe({ type: 'layout-shift' });

  /**
   * The browser also sends this event if something else has moved under a resting pointer: in the frame after a scroll,
   * or with the next press at the latest.
   */
  const handleOver = ({ clientX: x, clientY: y, pointerType, target, timeStamp }: PointerEvent) => {
    if (pointerType !== 'mouse') return;
    if (x === pointer.x && y === pointer.y) {
      noteShifts(observer.takeRecords());
      noteUnderPointer(target as Element, timeStamp);
    } else aimed = aimedSubject(target as Element);
  };
  const handleMove = ({ clientX: x, clientY: y, movementX, movementY, pointerType }: PointerEvent) => {
    if (pointerType !== 'mouse') return;
    // An assistive program finds the position of a control and moves the pointer there, even if it is there already.
    const isOfProgram = movementX === 0 && movementY === 0;
    if (gone && (isOfProgram || Math.hypot(x - gone.x, y - gone.y) > SAME_AIM_PX)) gone = undefined;
    Object.assign(pointer, { x, y });
  };

  const handlePress = (event: PointerEvent) => {
    const { pointerType, target, timeStamp: at } = event;
    isBlocked =
      pointerType === 'mouse' &&
      gone !== undefined &&
      at - gone.last < UNSEEN_MS &&
      // If the browser only reports the change with the press, it may have happened long before, for example while the
      // cursor was hidden.
      gone.first < at &&
      !isSameSubject(gone.subject, aimedSubject(target as Element));
    if (!isBlocked) noteOwnAction(event);
    blockEvent(event);
  };
  const blockEvent = (event: MouseEvent) => {
    // The keyboard and scripts cause clicks and menus without a type of pointer.
    if (!isBlocked || (event instanceof PointerEvent && event.pointerType === '')) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  const noteOwnAction = ({ timeStamp }: Event) => {
    lastActionAt = timeStamp;
    gone = undefined;
  };

  const listening = new AbortController();
  const options = { capture: true, passive: false, signal: listening.signal };
  page.addEventListener('pointerover', handleOver, options);
  page.addEventListener('pointermove', handleMove, options);
  page.addEventListener('pointerdown', handlePress, options);
  for (const type of ['mousedown', 'click', 'auxclick', 'dblclick', 'contextmenu'] as const)
    page.addEventListener(type, blockEvent, options);
  for (const type of ['wheel', 'keydown'] as const)
    page.addEventListener(type, noteOwnAction, { ...options, passive: true });
  return () => {
    observer.disconnect();
    listening.abort();
  };
}
