import { AWAITS_BLOCKS } from './document/late-blocks';
import { SIGN_OUT_WITH_UNSENT_EDITS } from '../workspace/unsaved-work';
import { focusForNextTab } from './keyboard/focus-for-next-tab';
import { isImeKey } from './keyboard/ime-key';
import { afterComposition } from './keyboard/word-composition';
import { pageUnsavedWork } from './leave/page-unsaved-work';
import { lastAct, SAME_ACT_MS } from './press/at-press';
import { titleBarHeight } from './title-bar-height';

const LOOK = 'field-sizing-content min-h-10 w-full resize-none bg-transparent p-2 outline-none';
/** The box only appears with the first letter, because most screens open before one is typed. */
const FLOATING_LOOK =
  'placeholder-shown:pointer-events-none placeholder-shown:opacity-0 fixed z-50 m-4 field-sizing-content max-h-40 min-h-10 w-96 resize-none rounded-md border border-edge bg-surface-3 p-2 shadow-md outline-none';

interface Ahead {
  box: HTMLTextAreaElement;
  title: HTMLElement | null;
  /** The control whose press opens the screen. */
  opener: Element | null;
  /** Whether a text box takes the text now, or once its data is read. */
  isTaken?: boolean;
  /** Whether Enter was the last key. */
  endsWithEnter?: boolean;
}

let ahead: Ahead | null = null;

/**
 * Lets the person type at once into a screen whose code or data is still loading. The text is in a box below `title`, or
 * at the top of the main area, until the screen's own text box takes it with `takeWordsAhead`.
 */
export function writeAhead(title: HTMLElement | null = null, words = ''): void {
  if (ahead && ahead.title === title) {
    // One press may call this twice: a menu opens an app, which then opens a new page. But below a title, it is another
    // press of Enter in the title, which begins a new first line.
    if (!title) return;
    ahead.box.setRangeText(`${words}\n`, 0, 0, 'start');
    return ahead.box.focus();
  }
  stopWritingAhead();
  const box = document.createElement('textarea');
  box.ariaLabel = '內容';
  box.className = title ? LOOK : FLOATING_LOOK;
  box.dataset.writtenAhead = '';
  box.value = words;
  box.placeholder = ' ';
  if (title) title.after(box);
  else {
    const { left = 0, top = titleBarHeight() } =
      document.querySelector('main')?.getBoundingClientRect() ?? {};
    Object.assign(box.style, { left: `${left}px`, top: `${top}px` });
    document.body.append(box);
  }
  // A dialog that closes with its page would otherwise take the focus back.
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
  const opener = lastAct();
  box.addEventListener('focusin', (event) => event.stopPropagation());
  box.addEventListener('beforeinput', (event) => {
    // The second of two quick presses of Enter belongs to the first one, which has opened the screen. A later one leads
    // from an empty title to the text.
    const isSecondEnter = opener.isKey && event.timeStamp < opener.at + SAME_ACT_MS;
    if (isSecondEnter && event.inputType === 'insertLineBreak' && box.value === '') event.preventDefault();
  });
  const mine: Ahead = { box, title, opener: opener.subject };
  ahead = mine;
  // An Enter that ends a composition, or that is held with Shift, only belongs to the text.
  // oxlint-disable-next-line velmora/page-keys -- the box is no part of a screen
  box.addEventListener('keydown', (event) => {
    mine.endsWithEnter = event.key === 'Enter' && !event.shiftKey && !isImeKey(event);
  });
  box.focus({ preventScroll: true });
  box.setSelectionRange(0, 0);
  box.addEventListener('blur', () => {
    if (ahead?.box !== box || document.activeElement === box) return;
    const { subject, at, isKey } = lastAct();
    const isSecondClick = !opener.isKey && !isKey && at > opener.at && at < opener.at + SAME_ACT_MS;
    if (isSecondClick && subject === opener.subject) queueMicrotask(() => box.focus());
    // Below a title, the text waits for its editor while the person does something else on the page.
    else if (title && box.value !== '') box.setAttribute(AWAITS_BLOCKS, '');
    else stopWritingAhead();
  });
}

/** Call this if no text box appears after all. What was typed is offered for copying. */
export function stopWritingAhead(): void {
  const box = ahead?.box;
  ahead = null;
  box?.remove();
  pageUnsavedWork.offerTypedText(box?.value ?? '');
}

pageUnsavedWork.hold({
  questionBefore: (leave) =>
    typeof leave === 'string' && ahead?.box.value ? SIGN_OUT_WITH_UNSENT_EDITS : null,
});

// Going back or forward leaves the screen for which the text is meant. This runs before the router handles the event.
globalThis.window?.addEventListener('popstate', stopWritingAhead, { capture: true });

/** Call this when the title above the text may have disappeared, so that no editor will take it. */
export function stopWritingAheadIfTitleIsGone(): void {
  if (ahead?.title?.isConnected === false) stopWritingAhead();
}

/** Call this if the screen does not open yet. A person who has begun to type for it can continue. */
export function stopWritingAheadIfEmpty(): void {
  if (ahead?.box.value === '') stopWritingAhead();
}

/** Whether the person can type for a screen that has not opened yet. */
export const isWritingAhead = (): boolean => ahead?.title === null;

/** Call this if the screen opens, but its text box only appears once its data is read. */
export function keepWordsAhead(): void {
  if (ahead) ahead.isTaken = true;
}

/**
 * Call this when a text box should have appeared. If none has taken the text, it is offered for copying, and the next Tab
 * continues from the control that was pressed.
 */
export function stopWritingAheadIfNotTaken(): void {
  if (!ahead || ahead.isTaken) return;
  const { box, opener } = ahead;
  const hadFocus = document.activeElement === box;
  stopWritingAhead();
  // The button itself does not get the focus, because a space that the person types would press it again.
  if (hadFocus && opener?.isConnected) focusForNextTab(opener.parentElement!);
}

/**
 * Removes the box of `writeAhead`, and calls `take` with its text, the position of its caret (null if the person has
 * left the box), and whether Enter was the last key. While a word is being composed, this waits for its end, because a
 * composition cannot move to another box.
 * Returns false, without calling `take`, if there is no such box.
 */
export function takeWordsAhead(
  title: HTMLElement | null,
  take: (words: string, caret: number | null, endsWithEnter: boolean) => void,
): boolean {
  const mine = ahead;
  if (!mine || mine.title !== title) return false;
  mine.isTaken = true;
  afterComposition(() => {
    if (ahead !== mine) return;
    ahead = null;
    const { box } = mine;
    take(box.value, document.activeElement === box ? box.selectionEnd : null, mine.endsWithEnter ?? false);
    box.remove();
  });
  return true;
}
