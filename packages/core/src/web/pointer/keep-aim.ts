import { isSameSubject, pressedSubject } from './pressed-subject';

/** Nobody sees a change and reacts to it in less time. */
const UNSEEN_MS = 250;
/** After a turn of the wheel, the page scrolls on for up to this long. */
const WHEEL_MS = 500;
/** In pixels. If the pointer moves further than this after a change, the person is aiming at something else. */
const SAME_AIM = 3;
const isNear = ({ clientX, clientY }: PointerEvent, { x, y }: { x: number; y: number }) =>
  Math.hypot(clientX - x, clientY - y) <= SAME_AIM;

/**
 * What arrives late, such as a picture, the body of a row or a colleague's message, moves what is around it. A person
 * who presses at that moment would press something else than they saw. Such a press has no effect.
 */
export function keepAim(page: Window): () => void {
  const pointer = { x: 0, y: 0 };
  /** The control or row under the pointer. */
  let aimed: Element | null = null;
  /** What was under the pointer before the last change, with the time of that change and the position of the pointer. */
  let gone: { subject: Element; at: number; x: number; y: number } | undefined;
  let wheelAt = -WHEEL_MS;
  let isHeld = false;

  const isUnderPointer = (element: Element) => {
    const { left, right, top, bottom } = element.getBoundingClientRect();
    return pointer.x >= left && pointer.x <= right && pointer.y >= top && pointer.y <= bottom;
  };
  const noteChange = (at: number) => {
    const isOwn = at - wheelAt < WHEEL_MS;
    // A row may show buttons under the pointer. That is no change, because the row itself is still there.
    if (aimed && !isOwn && !isUnderPointer(aimed)) {
      const seen = gone && at - gone.at < UNSEEN_MS ? gone.subject : aimed;
      gone = { subject: seen, at, ...pointer };
    }
    const under = page.document.elementFromPoint(pointer.x, pointer.y);
    aimed = under && pressedSubject(under);
  };
  const noteShifts = (shifts: PerformanceEntryList) =>
    shifts.forEach(({ startTime }) => noteChange(startTime));
  const observer = new PerformanceObserver((shifts) => noteShifts(shifts.getEntries()));
  observer.observe({ type: 'layout-shift' });

  const handlePress = (event: PointerEvent) => {
    // The browser reports a shift only some time after it has drawn it.
    noteShifts(observer.takeRecords());
    isHeld =
      gone !== undefined &&
      event.timeStamp - gone.at < UNSEEN_MS &&
      // A finger can press anywhere without moving there first.
      isNear(event, gone) &&
      !isSameSubject(gone.subject, pressedSubject(event.target as Element));
    holdBack(event);
  };
  const holdBack = (event: MouseEvent) => {
    // The keyboard and scripts cause clicks and menus without a type of pointer.
    if (!isHeld || (event instanceof PointerEvent && event.pointerType === '')) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  const handleMove = (event: PointerEvent) => {
    const { clientX: x, clientY: y, movementX, movementY, target } = event;
    // An assistive program finds the position of a control and moves the pointer there, even if it is there already.
    const isOfProgram = movementX === 0 && movementY === 0;
    if (gone && (isOfProgram || !isNear(event, gone))) gone = undefined;
    Object.assign(pointer, { x, y });
    aimed = pressedSubject(target as Element);
  };

  const listening = new AbortController();
  const options = { capture: true, passive: false, signal: listening.signal };
  page.addEventListener('pointermove', handleMove, options);
  page.addEventListener('wheel', ({ timeStamp }) => (wheelAt = timeStamp), { ...options, passive: true });
  page.addEventListener('scroll', ({ timeStamp }) => noteChange(timeStamp), options);
  page.addEventListener('pointerdown', handlePress, options);
  for (const type of ['mousedown', 'click', 'auxclick', 'dblclick', 'contextmenu'] as const)
    page.addEventListener(type, holdBack, options);
  return () => {
    observer.disconnect();
    listening.abort();
  };
}
