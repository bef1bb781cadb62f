import { nullIfRefused } from '../chrome/cdp-connection';
import type { PageDriver } from '../tab-page/page-driver';
import { callOn, type DescribedElement } from '../tab-page/page-elements';
import { secrecyOf } from '../tab-page/secret-fields';
import { type ActAnswer, ACTED, type ActingPage, pointAt, SECRET_FIELD, STALE_REF } from './acting-page';
import {
  type HeldText,
  heldText,
  isPicked,
  mustHaveTaken,
  mustTakeText,
  setPickedValue,
} from './field-value';
import { PASTE } from './agent-clipboard';
import { clearEditor } from './clear-editor';
import { keyOf, MODIFIER_BITS, NAMED_KEYS, moveToEnd, press, selectAll } from './keys';
import { described } from './picked-element';
import { followTypingFocus, HAS_LOST_FOCUS, LOST_FOCUS } from './typing-focus';

export interface Typing {
  readonly ref: string;
  readonly text: string;
  /** Empties the field first. */
  readonly clear: boolean;
  /** Presses Enter afterwards. */
  readonly submit: boolean;
}

export async function typeText(page: ActingPage, typing: Typing, platform: string): Promise<ActAnswer> {
  const { driver } = page;
  const element = await described(driver, typing.ref);
  if (!element) return STALE_REF;
  const frameId = driver.frameOf(typing.ref);
  if ((await secrecyOf(driver, frameId, element.backendNodeId)).takesNoText) return SECRET_FIELD;
  if (!(await pointAt(page, element, frameId, false))) return STALE_REF;

  await mustTakeText(driver, typing.ref, element);

  const isStillThere = () => driver.nodeOf(typing.ref) !== undefined;
  const before = await heldText(driver, typing.ref, element);
  await driver.send('DOM.focus', { backendNodeId: element.backendNodeId });
  const lostFocus = await followTypingFocus(driver, element, frameId);
  const searches = typing.submit ? page.followSearches(typing.text) : null;
  try {
    let typed = ACTED;
    if (isPicked(element)) await setPickedValue(driver, typing.ref, element, typing.text.trim());
    else
      typed = await typeByKeys(driver, element, { ...typing, ...before }, platform, isStillThere, lostFocus);
    if (!typed.ok || !searches) return typed;

    // Until a list has searched, Enter would choose from the old one, such as another customer.
    const areOver = await searches.areOver();
    if (!isStillThere())
      throw new Error('The text was typed, but the page went to another document before Enter was pressed.');
    const hasNoOption = () =>
      callOn(driver, typing.ref, element.backendNodeId, HAS_NO_OPTION).catch(nullIfRefused);
    if (!areOver || (await hasNoOption()) === true)
      throw new Error(
        'The text was typed, but Enter was not pressed: the page has found nothing for it yet.',
      );
    // A late response, such as the form's saved data, may have replaced the text.
    if (!isPicked(element) && typing.text !== '')
      await mustHaveTaken(driver, typing.ref, element, typing.text, typing.clear ? 0 : before.length);
    // Many pages send a code by themselves, and then return the focus to what had asked for it, such as a payment.
    const lost = await lostFocus(false);
    if (lost) throw new Error(`The text was typed, but Enter was not pressed. ${LOST_FOCUS[lost]}.`);
    await press(driver, NAMED_KEYS.enter);
    return typed;
  } finally {
    searches?.end();
  }
}

/** A widespread kind of list, known by what it tells screen readers, sends the form if Enter finds no option in it. */
const HAS_NO_OPTION = `function () {
  const menu = 'body:has(#aria-context, #aria-guidance) [class$="-menu"]';
  return document.querySelector(menu + ':not(:has([id*="-option-"]))') !== null;
}`;

/**
 * A number field returns no value for text that is no number, and an editor may hold only a picture or an empty list.
 * The focus may have moved on to another field.
 */
const IS_EMPTY = `function () {
  const isEmpty = this.isContentEditable
    ? this.textContent.trim() === '' && !this.querySelector(':not(p, div, span, br)')
    : this.value === '' && !this.validity.badInput;
  return isEmpty && this.matches(':focus');
}`;
/** Does not match what a field always begins with, such as "+886" or "https://", behind which the text belongs. */
const HOLDS_PLAIN_VALUE = `function () {
  return /^[\\p{L}\\p{N}., :/-]*[\\p{L}\\p{N}]$/u.test(this.value) && this.matches(':focus');
}`;

/** Until a part of a date is left, it appends to what was typed before. Really left, it might close. */
const LEAVE_AND_RETURN = `function () {
  for (const type of ['blur', 'focusout', 'focus', 'focusin'])
    this.dispatchEvent(new FocusEvent(type, { bubbles: true, relatedTarget: this }));
}`;

async function typeByKeys(
  driver: PageDriver,
  element: DescribedElement,
  typing: Typing & HeldText,
  platform: string,
  isStillThere: () => boolean,
  lostFocus: Awaited<ReturnType<typeof followTypingFocus>>,
): Promise<ActAnswer> {
  // A dialog in front of the field, for example, keeps the focus in its own fields.
  const lostAtOnce = await lostFocus(false);
  if (lostAtOnce === 'secret') return SECRET_FIELD;
  if (lostAtOnce) throw new Error(`${LOST_FOCUS[lostAtOnce]}. Nothing was typed.`);
  // The page may have replaced the field.
  const field = async (state: string) =>
    (await callOn(driver, typing.ref, element.backendNodeId, state).catch(nullIfRefused)) === true;
  // A code editor may show its text elsewhere, and put it into its textarea only when it is selected.
  if (typing.clear && element.nodeName === 'TEXTAREA') await selectAll(driver, platform);
  // Each part of a date replaces its value by itself. "Select All" would select the whole date.
  const isDatePart =
    typing.text !== '' && element.nodeName !== 'INPUT' && element.attributes.get('role') === 'spinbutton';
  if (isDatePart && typing.hadFocus) await field(LEAVE_AND_RETURN);
  // In an empty field for tags or recipients, Backspace removes the last one, and "Select All" selects all of them.
  if (typing.clear && !isDatePart && !(await field(IS_EMPTY))) {
    if (['INPUT', 'TEXTAREA'].includes(element.nodeName)) {
      await selectAll(driver, platform);
      // Many forms move on from a full field whenever a key is released.
      if (await field(HAS_LOST_FOCUS)) await field('function () { this.focus(); this.select(); }');
      await press(driver, NAMED_KEYS.backspace);
      // Many fields for a quantity put a 1 in as soon as they are empty, and 5 would become 15. Others put a name or a
      // time back.
      if (await field(HOLDS_PLAIN_VALUE)) await selectAll(driver, platform);
    } else await clearEditor(driver, element, driver.frameOf(typing.ref), platform);
    // In a code with a field for each digit, Backspace also moves the focus back to the digit before.
    if (await field(HAS_LOST_FOCUS)) await driver.send('DOM.focus', { backendNodeId: element.backendNodeId });
  }
  // Whether the text is taken shows in what changes from here on.
  if (typing.text !== '') await heldText(driver, typing.ref, element).catch(nullIfRefused);
  // Chrome puts the caret of an untouched field before its text. If the field already had the focus, the caret stays
  // where it is.
  if (!typing.clear && !typing.hadFocus) await moveToEnd(driver, platform);
  // In a one-line field, a line break would send the form.
  const text = typing.text.replace(/\r\n?|\n/g, element.nodeName === 'INPUT' ? ' ' : '\n');
  const mustHaveText = async () => {
    if ((typing.clear || text !== '') && isStillThere())
      await mustHaveTaken(driver, typing.ref, element, text, typing.clear ? 0 : typing.length);
  };
  // A code editor indents new lines and closes brackets by itself, but leaves pasted text as it is.
  const isCode = text.includes('\n') && !typing.submit && element.attributes.get('autocapitalize') === 'off';
  if (
    isCode &&
    (await callOn(driver, typing.ref, element.backendNodeId, PASTE, [{ 'text/plain': text }])) === true
  )
    return { ok: true, confirm: mustHaveText };
  // The parts of a code or a date are short fields. From a longer text, only something like a pop-up takes the focus.
  const mayMoveOn = isDatePart || element.nodeName === 'INPUT';
  let typed = 0;
  for (const piece of piecesOf(text)) {
    const lost = await lostFocus(mayMoveOn, piece).catch((error: unknown) => {
      if (isStillThere()) throw error;
      return null;
    });
    if (lost || !isStillThere()) {
      const why = lost ? LOST_FOCUS[lost] : 'The page went to another document';
      throw new Error(`${why}. Only ${typed} of ${[...text].length} characters were typed.`);
    }
    // With Shift, an editor begins a new line of its own kind, and a chat does not send the message.
    if (piece === '\n' && element.nodeName !== 'TEXTAREA')
      await press(driver, NAMED_KEYS.enter, MODIFIER_BITS.shift);
    else await typePiece(driver, piece);
    typed += [...piece].length;
  }
  await mustHaveText();
  return ACTED;
}

/**
 * Splits the text into the pieces that are typed at once. Chrome needs two frames for each key, so typing an article
 * key by key would take longer than the request may. So characters that no key types are inserted phrase by phrase,
 * as an input method does, and long texts line by line. Texts with tabs are too: Chrome puts an element around a tab that
 * is inserted alone, and many editors then lose the tab or the words before it.
 */
const piecesOf = (text: string) =>
  text.match(
    text.length > MOST_TYPED_BY_KEYS || text.includes('\t') ? /\n|[^\n]+/g : /[\0-\x7f]|[^\0-\x7f]+/g,
  ) ?? [];
const MOST_TYPED_BY_KEYS = 200;
const INPUT_METHOD_KEY = 229;

async function typePiece(driver: PageDriver, piece: string): Promise<void> {
  // Tab and Enter are inserted as text. As keys, Tab would move on to the next field, which may be a secret one, and
  // Enter would send a chat message.
  if (!/^[ -~]$/.test(piece)) {
    await driver.send('Input.insertText', { text: piece });
    // An input method also ends with a key, and many forms only check a field when a key is released.
    await driver.send('Input.dispatchKeyEvent', {
      type: 'keyUp',
      key: 'Process',
      windowsVirtualKeyCode: INPUT_METHOD_KEY,
    });
    return;
  }
  const key = piece === ' ' ? NAMED_KEYS.space : keyOf(piece);
  await press(driver, key ?? { key: piece, code: '', keyCode: KEY_CODES[piece] ?? 0, text: piece });
}

/** Some fields know the decimal point, or the comma that ends a tag, only by the code of its key. */
const KEY_CODES: Partial<Record<string, number>> = { ';': 186, ',': 188, '-': 189, '.': 190, '/': 191 };
