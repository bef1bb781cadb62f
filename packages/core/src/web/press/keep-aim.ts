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
const sameAimPx = (pointerType: string) => (pointerType === 'mouse' ? 2 : 24);

const OPENS = 'a[href], [aria-haspopup]:not(input, textarea), [aria-expanded]:not(input, textarea)';
const DECIDES = '[role=alertdialog] button, [data-decides]';
const TEXT_BOX = 'input:not([type=checkbox], [type=radio]), textarea, [contenteditable=true]';

/**
 * A press is meant for what was under the pointer when the person could last have seen it. If something else has come
 * there since, such as the next row after a click that removed one, the press has no effect. A control must have a
 * different React key in each row, because React would otherwise reuse the old button for the next row.
 */
export function keepAim(page: Window): () => void {
  const { documentElement: root } = page.document;
  let pointer = { x: 0, y: 0 };
  let under: Element | null = null;
  /**
   * What a press at this place is meant for, although something else came there between these times. Undefined after a
   * press on what opens something, which must not be pressed again at once.
   */
  let meant = { subject: null as Element | null | undefined, from: 0, until: -Infinity, ...pointer };
  let isHeldBack = false;
  /** When elements were last added or removed. */
  let changedAt = -Infinity;
  /** The element that had the focus before the last press. */
  let focused: Element | null = null;

  const handleOver = ({ clientX, clientY, pointerType, target, timeStamp: at }: PointerEvent) => {
    if (pointerType !== 'mouse') return;
    const before = under;
    under = target as Element;
    // The browser also sends this event if something else has come under a resting pointer.
    if (!before || clientX !== pointer.x || clientY !== pointer.y) return;
    const [subject, next] = [pressedSubject(before), pressedSubject(under)];
    // A row may show its buttons under the pointer.
    const isExpected = at - lastAct().at < OWN_CHANGE_MS || (subject ?? before).contains(under);
    if (isSameSubject(subject, next) || (isExpected && !next?.matches(DECIDES))) return;
    if (at - meant.until < UNSEEN_MS) meant.until = at;
    else meant = { subject, from: at, until: at, ...pointer };
  };
  // The browser looks for what is under a resting pointer in the frame after a change, but a page at rest has no frames.
  const lookAgain = () => void page.requestAnimationFrame(() => page.requestAnimationFrame(() => {}));
  const shifts = new PerformanceObserver(lookAgain);
  shifts.observe({ type: 'layout-shift' });
  const additions = new MutationObserver(() => {
    changedAt = page.performance.now();
    lookAgain();
  });
  additions.observe(root, { childList: true, subtree: true });

  const aim = ({ clientX: x, clientY: y, pointerType }: PointerEvent) => {
    // For `hover-tool` of the theme.
    root.toggleAttribute('data-touched', pointerType === 'touch');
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
    const { target, timeStamp: at } = event;
    const subject = pressedSubject(target as Element);
    aim(event);
    const decides = subject?.matches(DECIDES);
    const pause = decides ? UNREAD_MS : meant.subject === undefined ? DOUBLE_CLICK_MS : UNSEEN_MS;
    // The first click may have opened a text box, such as that of a table's cell. The next ones select its text.
    const isOpened =
      subject === page.document.activeElement && subject !== focused && subject?.matches(TEXT_BOX);
    focused = page.document.activeElement;
    const isMeant = !decides && (isOpened || isSameSubject(meant.subject, subject));
    // If the browser only reports a change with the press, it may have happened long before, or just now.
    const isOldChange = meant.from === at && at - changedAt >= pause;
    isHeldBack = !isMeant && !isOldChange && at - meant.until < pause;
    // A double click on a link in a text that can be edited selects a word.
    const opens = subject?.matches(OPENS) && !(subject as HTMLElement).isContentEditable;
    if (!isHeldBack) meant = { subject: opens ? undefined : subject, from: -Infinity, until: at, ...pointer };
    else if (import.meta.env.DEV)
      console.debug('A press had no effect, because this had just come under the pointer:', target);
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
  for (const type of ['mousedown', 'click', 'auxclick', 'dblclick', 'contextmenu'] as const)
    page.addEventListener(type, holdBack, options);
  return () => {
    shifts.disconnect();
    additions.disconnect();
    listening.abort();
  };
}
