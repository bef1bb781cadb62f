import { nullIfRefused } from '../chrome/cdp-connection';
import type { PageDriver } from '../tab-page/page-driver';
import { WINDOW_MAY_WAIT } from '../tab-page/page-holdups';
import { callOn, type DescribedElement } from '../tab-page/page-elements';
import { TAKES_TEXT } from './typing-focus';

/**
 * Input types whose value the person picks, each with an example of a valid value. Typed keys would fill in the parts
 * of a date in the order of Chrome's language, so the agent's text is set as the value instead.
 */
const PICKED_VALUES: ReadonlyMap<string, string> = new Map([
  ['date', '2026-03-15'],
  ['month', '2026-03'],
  ['week', '2026-W11'],
  ['time', '09:30'],
  ['datetime-local', '2026-03-15T09:30'],
  ['color', '#1a2b3c'],
  ['range', '50'],
]);

const IS_DISABLED = `function () { return this.matches?.(':disabled') === true; }`;

/**
 * Returns why the agent cannot type into the element, or null if it can. Keys would press a button or change a list.
 * A text box that the page has built itself is recognised by its role.
 */
const WHY_NO_TEXT = `function (isPicked) {
  if (this.matches(':disabled')) return 'The field is disabled.';
  if (this.readOnly === true) return 'The field is read-only.';
  const isBuilt = /^(textbox|searchbox|combobox|spinbutton)$/.test(this.getAttribute('role')) &&
    !this.matches('a, button, input, select, summary');
  if (isPicked || isBuilt || (${TAKES_TEXT}).call(this)) return null;
  return 'The element takes no text.' + (this.matches('select') ? ' Choose an option instead.' : '');
}`;

/** Chrome clears a date that it cannot read, and replaces an invalid colour or number. */
const SET_VALUE = `function (value) {
  const before = this.value;
  this.value = value;
  const keepsText = this.type === 'color' || this.type === 'range';
  if (keepsText ? this.value !== value.toLowerCase() : this.value === '' && value !== '') {
    this.value = before;
    return false;
  }
  const accepted = this.value;
  this.dispatchEvent(new Event('input', { bubbles: true, composed: true }));
  this.dispatchEvent(new Event('change', { bubbles: true }));
  return this.value === accepted;
}`;

/** Throws for an element that is disabled, where an act would change nothing. */
export async function mustBeEnabled(driver: PageDriver, ref: string, element: DescribedElement) {
  const isDisabled = await callOn(driver, ref, element.backendNodeId, IS_DISABLED);
  if (isDisabled === true) throw new Error('The element is disabled.');
}

/** Throws for an element that accepts no text, or none at the moment. */
export async function mustTakeText(driver: PageDriver, ref: string, element: DescribedElement) {
  const why = await callOn(driver, ref, element.backendNodeId, WHY_NO_TEXT, [isPicked(element)]);
  if (typeof why === 'string') throw new Error(why);
}

/** Returns the text around a field. A field for tags or mail addresses moves each finished part of its text there. */
const TEXT_AROUND = `globalThis.textAround = (field) => {
  let around = field;
  for (let level = 0; level < 4; level++) around = around.parentElement ?? around.getRootNode().host ?? around;
  return around.textContent.toLowerCase();
};`;

const READ_LENGTH_AND_FOCUS = `function () {
  ${TEXT_AROUND}
  globalThis.valueBefore = this.value;
  globalThis.aroundBefore = textAround(this);
  return { length: (this.value ?? this.textContent).length, hadFocus: this.matches(':focus') };
}`;

export interface HeldText {
  readonly length: number;
  readonly hadFocus: boolean;
}

/** Returns how much text an input or editor contains, and whether it has the focus. */
export const heldText = (driver: PageDriver, ref: string, { backendNodeId }: DescribedElement) =>
  callOn(driver, ref, backendNodeId, READ_LENGTH_AND_FOCUS) as Promise<HeldText>;

/**
 * Finds out whether text was left out. Chrome silently drops characters that a field does not accept, and pages drop
 * others. A field may add to the text and change its punctuation.
 */
const LEFT_OUT = `function (text, lengthBefore) {
  if (this.type === 'number' && text.trim() !== '' && this.value === '') return 'The field only takes a number.';
  const refused = 'The field does not show the text as it was typed. The page may have changed or refused it, or taken it elsewhere. ${WINDOW_MAY_WAIT}';
  // A part of a date may show 3 as 03 or March. If it has no 14, it takes the 4, and the focus moves on by itself.
  const isDatePart = this.role === 'spinbutton' && this.value === undefined;
  const isSameNumber = (shown) => Number(shown) === Number(text);
  if (isDatePart && /^\\d{1,4}$/.test(text)) return [this.ariaValueNow, this.textContent].some(isSameNumber) ? null : refused;
  if (!this.matches(':focus')) return null;
  const value = this.value ?? (isDatePart ? this.textContent : '');
  // 2026/3/15 may become 2026/03/15, but not 2026/31/5. The telephone number 886-2-2345-6789 is no date.
  const withZeros = (date) => date.replace(/\\b\\d\\b/g, '0$&');
  const lettersAndDigits = (part) => part.normalize('NFKC').toLowerCase()
    .replace(/\\d+([/-])\\d\\d?\\1\\d{1,4}(?!\\d|\\1)/g, withZeros).replace(/[^\\p{L}\\p{N}@]|^@/gu, '');
  // An international field turns 0912 into +886 912.
  const [typed, abroad, shown] = [text, text.replace(/^0/, '+886'), value].map(lettersAndDigits);
  const isShown = typed === shown || ([typed, abroad].some((form) => shown.includes(form)) && value !== valueBefore);

  // An editor's own text is a part of this. Long code is only partly drawn.
  const now = textAround(this);
  const words = text.toLowerCase().match(/[\\p{L}\\p{N}]+/gu) ?? [];
  const isNew = (word) => now.split(word).length > aroundBefore.split(word).length;
  // A field for tags may still hold the last one. Some editors cut the text.
  const hasEnd = typed.endsWith(shown) && (shown !== '' || now.includes(words.at(-1)));
  const isAround = hasEnd && words.some(isNew);

  // Some fields add zeros after each key, so that 100 becomes 1.00. The dash in "ABC-1234" is no minus.
  const onlyNumberIn = (part) => Number(/^[^\\d.+-]*((?:\\B-)?[\\d,]*\\.?\\d+)\\D*$/.exec(part)?.[1].replace(/,/g, ''));
  const [wanted, held] = [text, value].map(onlyNumberIn);
  const isOtherNumber = lengthBefore === 0 && (wanted < held || wanted > held);
  if ((isShown || isAround) && !isOtherNumber) return null;
  // Online documents and terminals often take each letter out of a field that nobody sees, and paint it themselves. An
  // unseen one-line field holds the text of a drawn one, so it is empty only if the text was refused.
  const isSeen = (element) => {
    const { right, bottom, width, height } = element.getBoundingClientRect();
    const { frameElement } = element.ownerDocument.defaultView;
    return Math.min(right, bottom) > 0 && Math.min(width, height) > 1
      && element.checkVisibility({ opacityProperty: true }) && (!frameElement || isSeen(frameElement));
  };
  if (!this.matches('input') && (this.value ?? this.textContent).trim() === '' && !isSeen(this)) return null;
  return value.length === this.maxLength
    ? 'The field takes at most ' + this.maxLength + ' characters. The rest was left out.'
    : refused;
}`;

/** Throws if the field has left out any part of what was just typed after the first `lengthBefore` characters. */
export async function mustHaveTaken(
  driver: PageDriver,
  ref: string,
  { backendNodeId }: DescribedElement,
  text: string,
  lengthBefore: number,
) {
  // The page may have replaced the field since.
  const why = await callOn(driver, ref, backendNodeId, LEFT_OUT, [text, lengthBefore]).catch(nullIfRefused);
  if (typeof why === 'string') throw new Error(why);
}

export const isPicked = ({ nodeName, attributes }: DescribedElement) =>
  nodeName === 'INPUT' && PICKED_VALUES.has(typeOf(attributes));

/**
 * Sets the value of a field for which `isPicked` is true. If the value is invalid, throws with an example of a valid
 * one.
 */
export async function setPickedValue(
  driver: PageDriver,
  ref: string,
  { backendNodeId, attributes }: DescribedElement,
  value: string,
): Promise<void> {
  if ((await callOn(driver, ref, backendNodeId, SET_VALUE, [value])) === true) return;
  const type = typeOf(attributes);
  throw new Error(`The field takes no such value. It is of the type "${type}": ${PICKED_VALUES.get(type)}`);
}

const typeOf = (attributes: DescribedElement['attributes']) => attributes.get('type')?.toLowerCase() ?? '';
