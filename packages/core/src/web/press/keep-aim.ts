import { lastAct } from './at-press';
import { isSameSubject, pressedSubject } from './pressed-subject';

/** A person needs this time to notice a change and to react to it. The clicks of a double click are faster. */
const UNSEEN_MS = 250;
/** A second press on what opens something would close it. The system allows this time for a double click. */
const DOUBLE_CLICK_MS = 500;
/** The least time in which a person can read a question. */
const UNREAD_MS = 800;
/** After an act of the person, changes within this time count as caused by it. */
const OWN_CHANGE_MS = 500;
/** If the pointer moves further than this, the person is aiming at something else. A finger is less exact. */
const SAME_AIM_PX = { mouse: 2, pen: 8, touch: 24 };

const OPENS = 'a[href], [aria-haspopup]:not(input, textarea), [aria-expanded]:not(input, textarea)';
const DECIDES = '[role=alertdialog] button, [data-decides]';
const TOASTS = '[popover]';
const TEXT_BOX = 'input:not([type=checkbox], [type=radio]), textarea, [contenteditable=true]';
const LAYER = `${TOASTS}, [role$=dialog], [data-radix-popper-content-wrapper], body > *`;

/**
 * A press is meant for what the person has seen under the pointer. What came there without a movement of the pointer
 * must first have been there for a moment: a row that a late picture has moved, a toast, or the next row after a click
 * that removed one. An earlier press has no effect. A control must have a different React key in each row, because
 * React would otherwise reuse the old button for the next row.
 */
export function keepAim(page: Window): () => void {
  const pointer = { x: 0, y: 0 };
  let under: Element | null = null;
  let layer: Element | null = null;
  /**
   * What the person takes to be under the resting pointer, and the first and last time at which that may have changed.
   * `meant` is undefined after a press on what opens something, which must not be pressed again at once.
   */
  let rest: { meant?: Element | null; first: number; last: number; x: number; y: number } | null = null;
  let isHeldBack = false;
  let isSecondOnSame = false;

  const isRecent = (subject: Element | null, at: number) => {
    const pause = rest?.meant === undefined ? DOUBLE_CLICK_MS : UNSEEN_MS;
    return rest !== null && at - rest.last < (subject?.matches(DECIDES) ? UNREAD_MS : pause);
  };
  const noteChange = (next: Element, at: number) => {
    const before = under && pressedSubject(under);
    const subject = pressedSubject(next);
    const isSameLayer = layer === next.closest(LAYER);
    // A row may show buttons under the pointer. That is no change, because the row itself is still there.
    const isRevealed = isSameLayer && page.document.elementsFromPoint(pointer.x, pointer.y).includes(under!);
    // Nobody expects a toast, whatever they have just done.
    const isOwn = at - lastAct().at < OWN_CHANGE_MS && (isSameLayer || !next.closest(TOASTS));
    if (isSameSubject(before, subject) || ((isRevealed || isOwn) && !subject?.matches(DECIDES))) return;
    if (rest && isRecent(subject, at)) rest.last = at;
    else rest = { meant: before, first: at, last: at, ...pointer };
  };
  // The browser looks for what is under a resting pointer in the frame after a change, but a page at rest has no frames.
  const lookAgain = () => void page.requestAnimationFrame(() => page.requestAnimationFrame(() => {}));
  const shifts = new PerformanceObserver(lookAgain);
  shifts.observe({ type: 'layout-shift' });
  const additions = new MutationObserver(lookAgain);
  additions.observe(page.document, { childList: true, subtree: true });

  const aim = ({ clientX: x, clientY: y, pointerType }: PointerEvent) => {
    const reach = SAME_AIM_PX[pointerType as keyof typeof SAME_AIM_PX];
    if (rest && Math.hypot(x - rest.x, y - rest.y) > reach) rest = null;
    Object.assign(pointer, { x, y });
  };
  const handleOver = ({ clientX, clientY, pointerType, target, timeStamp }: PointerEvent) => {
    if (pointerType !== 'mouse') return;
    // The browser also sends this event if something else has come under a resting pointer.
    if (clientX === pointer.x && clientY === pointer.y) noteChange(target as Element, timeStamp);
    under = target as Element;
    layer = under.closest(LAYER);
  };
  const handleMove = (event: PointerEvent) => {
    if (event.pointerType !== 'mouse') return;
    page.document.documentElement.removeAttribute('data-touched');
    aim(event);
    // An assistive program finds the position of a control and moves the pointer there, even if it is there already.
    if (event.movementX === 0 && event.movementY === 0) rest = null;
  };

  const isUnseen = (subject: Element | null, at: number) => {
    // If the browser only reports the change with the press, it may have happened long before.
    if (rest?.first === at) return false;
    // The next question may already have replaced the last one, with the same buttons.
    if (subject?.matches(DECIDES)) return isRecent(subject, at);
    // The first click may have opened a text box, such as that of a table's cell. The next ones select its text.
    const isOpened = subject === page.document.activeElement && subject !== lastAct().focused;
    if (isSameSubject(rest?.meant, subject) || (isOpened && subject?.matches(TEXT_BOX))) return false;
    return isRecent(subject, at);
  };
  const handlePress = (event: PointerEvent) => {
    const { target, timeStamp: at } = event;
    // For `hover-tool` of the theme.
    page.document.documentElement.toggleAttribute('data-touched', event.pointerType === 'touch');
    const subject = pressedSubject(target as Element);
    aim(event);
    isHeldBack = event.pointerType !== '' && isUnseen(subject, at);
    isSecondOnSame = isSameSubject(lastAct().subject, subject);
    if (isHeldBack && import.meta.env.DEV)
      console.debug('A press had no effect, because this had just come under the pointer:', target);
    // A double click on a link in a text that can be edited selects a word.
    const opens = subject?.matches(OPENS) && !(subject as HTMLElement).isContentEditable;
    if (!isHeldBack) rest = { meant: opens ? undefined : subject, first: -Infinity, last: at, ...pointer };
    // Of a third click, only the pause since the second one counts. A question is read meanwhile.
    else if (rest && !subject?.matches(DECIDES)) rest.last = at;
    holdBack(event);
  };
  const holdBack = (event: MouseEvent) => {
    // The keyboard and scripts cause clicks and menus without a type of pointer.
    if (event instanceof PointerEvent && event.pointerType === '') return;
    if (!isHeldBack && (event.type !== 'dblclick' || isSecondOnSame)) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  };

  const listening = new AbortController();
  const options = { capture: true, signal: listening.signal };
  page.addEventListener('pointerover', handleOver, options);
  page.addEventListener('pointermove', handleMove, options);
  page.addEventListener('pointerdown', handlePress, options);
  for (const type of ['mousedown', 'click', 'auxclick', 'dblclick', 'contextmenu'] as const)
    page.addEventListener(type, holdBack, options);
  return () => {
    shifts.disconnect();
    additions.disconnect();
    listening.abort();
  };
}
