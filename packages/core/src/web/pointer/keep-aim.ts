import { isSameSubject, pressedSubject } from './pressed-subject';

/** Nobody sees a change and reacts to it in less time. */
const UNSEEN_MS = 250;
/** After a turn of the wheel, the page scrolls on for up to this long. */
const WHEEL_MS = 500;
/** In pixels. Whoever moves the pointer further after a change has aimed at something new. */
const SAME_AIM = 3;

/**
 * What arrives late, such as a picture, the body of a row or a colleague's message, moves what is around it. A person
 * who presses at that moment would press something else than they saw. Such a press has no effect.
 */
export function keepAim(page: Window): () => void {
  const pointer = { x: 0, y: 0 };
  /** What the pointer is on. */
  let aimed: Element | null = null;
  /** What the person last saw under the pointer before it moved away, and when and where that was. */
  let gone: { subject: Element; at: number; x: number; y: number } | undefined;
  let wheelAt = -WHEEL_MS;
  let isHeld = false;

  const isUnderPointer = (element: Element) => {
    const { left, right, top, bottom } = element.getBoundingClientRect();
    return pointer.x >= left && pointer.x <= right && pointer.y >= top && pointer.y <= bottom;
  };
  const hearChange = (at: number) => {
    const isOwn = at - wheelAt < WHEEL_MS;
    // The buttons that a row shows under the pointer are no change: the pointer was moved there for them.
    if (aimed && !isOwn && !isUnderPointer(aimed)) {
      const seen = gone && at - gone.at < UNSEEN_MS ? gone.subject : aimed;
      gone = { subject: seen, at, ...pointer };
    }
    const under = page.document.elementFromPoint(pointer.x, pointer.y);
    aimed = under && pressedSubject(under);
  };
  const hearShifts = (shifts: PerformanceEntryList) =>
    shifts.forEach(({ startTime }) => hearChange(startTime));
  const observer = new PerformanceObserver((shifts) => hearShifts(shifts.getEntries()));
  observer.observe({ type: 'layout-shift' });

  const hearPress = (event: PointerEvent) => {
    // The browser reports a shift only some time after it has drawn it.
    hearShifts(observer.takeRecords());
    isHeld =
      gone !== undefined &&
      event.timeStamp - gone.at < UNSEEN_MS &&
      !isSameSubject(gone.subject, pressedSubject(event.target as Element));
    holdBack(event);
  };
  const holdBack = (event: MouseEvent) => {
    // The keyboard and scripts cause clicks and menus without a type of pointer.
    if (!isHeld || (event instanceof PointerEvent && event.pointerType === '')) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  const hearMove = ({ clientX: x, clientY: y, movementX, movementY, target }: PointerEvent) => {
    // An assistive program looks up where to press, and moves the pointer even to the place where it already is.
    const isOfProgram = movementX === 0 && movementY === 0;
    if (gone && (isOfProgram || Math.hypot(x - gone.x, y - gone.y) > SAME_AIM)) gone = undefined;
    Object.assign(pointer, { x, y });
    aimed = pressedSubject(target as Element);
  };

  const listening = new AbortController();
  const options = { capture: true, passive: false, signal: listening.signal };
  page.addEventListener('pointermove', hearMove, options);
  page.addEventListener('wheel', ({ timeStamp }) => (wheelAt = timeStamp), { ...options, passive: true });
  page.addEventListener('scroll', ({ timeStamp }) => hearChange(timeStamp), options);
  page.addEventListener('pointerdown', hearPress, options);
  for (const type of ['mousedown', 'click', 'auxclick', 'dblclick', 'contextmenu'] as const)
    page.addEventListener(type, holdBack, options);
  return () => {
    observer.disconnect();
    listening.abort();
  };
}
