import { setTimeout } from 'node:timers/promises';
import { nullIfRefused } from '../chrome/cdp-connection';
import type { PageDriver } from '../tab-page/page-driver';
import { type DescribedElement, elementCaller } from '../tab-page/page-elements';
import { secrecyOf } from '../tab-page/secret-fields';
import { focusedElement, OTHER_WEBSITE } from './focused-element';

/** Reasons why the next key would not reach a text box that the agent may fill. */
export type LostFocus = keyof typeof LOST_FOCUS;

export const LOST_FOCUS = {
  secret: 'The focus moved to a password or payment card field',
  otherWebsite: 'The focus moved to a frame of another website',
  noTextBox: 'The page took the focus away from the text box',
  otherField: 'The page moved the focus to another field',
};

/** A field for a part of a code or number takes no more once it is full, unless its text is selected. */
const IS_FULL = `this.value && this.value.length === this.maxLength && this.selectionStart === this.selectionEnd`;
const HAS_FOCUS = `function () { return this.matches(':focus') && (${IS_FULL} ? 'full' : true); }`;
/** The old text may be of an earlier code. Many pages only notice a changed text, so the same digit must be emptied. */
const SELECT_IF_FULL = `function (next) {
  if (${IS_FULL}) {
    this.select();
    if (this.value === next) this.ownerDocument.execCommand('delete');
  }
  this.focus();
}`;
/** If the page has replaced the field, the new one has the focus in its place, and shows the same text. */
export const HAS_LOST_FOCUS = `function (shown) {
  if (!this.isConnected) return shown !== undefined && shown !== (this.value ?? this.textContent);
  return !this.contains(this.getRootNode().activeElement);
}`;
const TEXT = 'function () { return this.value ?? this.textContent; }';
export const TAKES_TEXT = `function () {
  if (this.isContentEditable || this.ownerDocument.designMode === 'on') return true;
  const isBox = this.matches('textarea') || (this.matches('input') &&
    !/^(button|checkbox|color|file|image|radio|range|reset|submit)$/.test(this.type));
  return isBox && !this.readOnly && !this.matches(':disabled');
}`;

const LOOK_EVERY_MS = 10;
const MOST_LOOKS = 30;

/**
 * Follows the focus while the agent types into `element`, which must have just got it. Returns the check to make
 * before each key. Some forms move the focus to their next field by themselves, and typing continues there if
 * `mayMoveOn` is set.
 */
export async function followTypingFocus(
  driver: PageDriver,
  element: DescribedElement,
  frameId: string | undefined,
): Promise<(mayMoveOn: boolean, piece?: string) => Promise<LostFocus | null>> {
  const callFirst = await elementCaller(driver, frameId, element.backendNodeId);
  let call = callFirst;
  let looks = MOST_LOOKS;
  return async (mayMoveOn, piece = '') => {
    const hasFocus = () => call(HAS_FOCUS).catch(nullIfRefused);
    let has = await hasFocus();
    // The page may only move the focus on a moment later.
    for (; has === 'full' && mayMoveOn && looks > 0; looks--) {
      await setTimeout(LOOK_EVERY_MS);
      has = await hasFocus();
    }
    if (has) return null;
    const focused = await focusedElement(driver);
    if (focused === OTHER_WEBSITE) return 'otherWebsite';
    if (!focused) return 'noTextBox';
    const { takesNoText } = await secrecyOf(driver, focused.frameId, focused.backendNodeId);
    if (takesNoText) return 'secret';
    const next = await elementCaller(driver, focused.frameId, focused.backendNodeId);
    if ((await next(TAKES_TEXT)) !== true) return 'noTextBox';
    const shown = { value: await next(TEXT) };
    if (!mayMoveOn && (await callFirst(HAS_LOST_FOCUS, shown).catch(nullIfRefused)) === true)
      return 'otherField';
    call = next;
    if (mayMoveOn) {
      // Some pages select an old digit themselves, but only when they next draw.
      await setTimeout(2 * LOOK_EVERY_MS);
      await call(SELECT_IF_FULL, { value: piece });
    }
    return null;
  };
}
