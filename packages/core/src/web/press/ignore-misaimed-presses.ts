import { SAME_ACT_MS, lastAct, pressedSubject } from './at-press';

/** A person needs this time to notice a change and to react to it. The clicks of a double click are faster. */
const UNSEEN_MS = 250;
/** The least time in which a person can read a question. */
const UNREAD_MS = 800;
/** If the pointer moves further than this, the person is aiming at something else. A finger is less exact. */
const sameAimPx = (pointerType: string) => (pointerType === 'mouse' ? 2 : 24);

/** Controls that open something. Not those in an editable text, where a double click selects a word. */
const OPENS = ':is(a[href], [aria-haspopup], [role=combobox]):not(input, textarea, [contenteditable=true] *)';
/** Buttons that the person must not press unread, such as those of a question. */
const DECIDES = '[role=alertdialog] button, [data-decides]';

const NOTHING = { subject: null as Element | null, layer: null as Element | null };

/** Returns the whole control, because the icon in it may be replaced by another one under the pointer. */
const aimOf = (target: Element | null) => target && (pressedSubject(target) ?? target);

/**
 * A press is meant for what was under the pointer when the person could last have seen it. If something else has come
 * there since, such as the next row after a click that removed one, the press has no effect. Neither has the second click
 * of a double click, however slow, if the first has removed its row and the next row's button has come there. A control
 * must have a different React key in each row, because React would otherwise reuse the old button for the next row.
 */
export function ignoreMisaimedPresses(page: Window): () => void {
  let pointer = { x: 0, y: 0 };
  let under: Element | null = null;
  /** What the person pressed at this position, and when. Null after a change that they did not cause. */
  let meant = { ...NOTHING, until: -Infinity, ...pointer };
  let isHeldBack = false;
  /** The control that the first click of a double click has pressed. */
  let first: Element | null = null;
  /** When elements were last added, removed or moved. */
  let changedAt = -Infinity;

  const handleOver = ({ clientX, clientY, pointerType, target, timeStamp: at }: PointerEvent) => {
    if (pointerType !== 'mouse') return;
    const before = under;
    under = aimOf(target as Element)!;
    // The browser also sends this event if something else has come under a resting pointer. On a busy computer, it only
    // does so with the next movement, such as that of a hand that trembles, or with the press itself.
    if (!before || Math.hypot(clientX - pointer.x, clientY - pointer.y) > sameAimPx(pointerType)) return;
    if (aimOf(page.document.elementFromPoint(pointer.x, pointer.y)) === before) return;
    const [subject, next] = [pressedSubject(before), pressedSubject(under)];
    // A row may show its buttons under the pointer.
    const isExpected = at - lastAct().at < SAME_ACT_MS || (subject ?? before).contains(under);
    if (subject !== next && (!isExpected || next?.matches(DECIDES)))
      meant = { ...NOTHING, until: at, ...pointer };
  };
  const noteChange = () => (changedAt = page.performance.now());
  const shifts = new PerformanceObserver(noteChange);
  shifts.observe({ type: 'layout-shift' });
  const additions = new MutationObserver(noteChange);
  additions.observe(page.document, { childList: true, subtree: true });

  const aim = ({ clientX: x, clientY: y, pointerType }: PointerEvent) => {
    pointer = { x, y };
    if (Math.hypot(x - meant.x, y - meant.y) > sameAimPx(pointerType)) meant.until = -Infinity;
  };
  const handleMove = (event: PointerEvent) => {
    if (event.pointerType !== 'mouse') return;
    aim(event);
    // An assistive program finds the position of a control and moves the pointer there, even if it is there already.
    if (event.movementX === 0 && event.movementY === 0) meant.until = -Infinity;
  };
  const handlePress = (event: PointerEvent) => {
    const at = event.timeStamp;
    const target = event.target as Element;
    const subject = pressedSubject(target);
    // Each dialog and menu is a child of the body.
    const layer = target.closest('body > *');
    aim(event);
    const decides = subject?.matches(DECIDES) ?? false;
    // The second press would close again what the first one has opened, or take the focus from the text box in it.
    const opened = meant.subject?.matches(OPENS) || (meant.layer?.isConnected && meant.layer !== layer);
    const pause = decides ? UNREAD_MS : opened ? SAME_ACT_MS : UNSEEN_MS;
    // While nothing moves, the browser draws no frames, and reports what has come under the pointer only with the press.
    const since = at - (meant.until === at ? changedAt : meant.until);
    isHeldBack = since < pause && (decides || opened || subject !== meant.subject);
    if (!isHeldBack) meant = { subject, layer, until: at, ...pointer };
    else if (import.meta.env.DEV)
      console.debug('A press had no effect, because this had just come under the pointer:', target);
    holdBack(event);
  };
  /** Only the system knows how slow a double click may be. It counts the clicks in `detail`. */
  const handleMouseDown = (event: MouseEvent) => {
    const subject = pressedSubject(event.target as Element);
    if (event.detail < 2) first = subject;
    const isOfNextRow = first?.isConnected === false && first.className === subject?.className;
    if (event.detail === 2 && isOfNextRow) isHeldBack = true;
    holdBack(event);
  };
  const holdBack = (event: MouseEvent) => {
    // The keyboard and scripts cause clicks and menus without a type of pointer.
    if (!isHeldBack || (event instanceof PointerEvent && event.pointerType === '')) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  };

  const listening = new AbortController();
  const options = { capture: true, signal: listening.signal };
  page.addEventListener('pointerover', handleOver, options);
  page.addEventListener('pointermove', handleMove, options);
  page.addEventListener('pointerdown', handlePress, options);
  page.addEventListener('scroll', noteChange, options);
  page.addEventListener('mousedown', handleMouseDown, options);
  for (const type of ['click', 'auxclick', 'dblclick', 'contextmenu'] as const)
    page.addEventListener(type, holdBack, options);
  return () => {
    shifts.disconnect();
    additions.disconnect();
    listening.abort();
  };
}
