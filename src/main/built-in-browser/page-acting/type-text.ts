import type { PageDriver } from '../tab-page/page-driver';
import { type ActAnswer, ACTED, type ActingPage, pointAt, STALE_REF } from './acting-page';
import { isPicked, mustTakeText, setPickedValue } from './field-value';
import { keyOf, MODIFIER_BITS, NAMED_KEYS, press } from './keys';
import { described, type DescribedElement, isSecretField } from './page-elements';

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
  if (element && isSecretField(element)) return { ok: false, reason: 'secret_field' };
  if (!element || !(await pointAt(page, element, false))) return STALE_REF;

  await mustTakeText(driver, typing.ref, element);

  // Keys go to whatever document the tab shows, and the next one may be another website's.
  const isStillThere = () => driver.nodeOf(typing.ref) !== undefined;
  await driver.send('DOM.focus', { backendNodeId: element.backendNodeId });
  if (!isStillThere()) return STALE_REF;
  if (isPicked(element)) await setPickedValue(driver, typing.ref, element, typing.text.trim());
  else await typeByKeys(driver, element, typing, platform, isStillThere);
  if (typing.submit && isStillThere()) await press(driver, NAMED_KEYS.enter);
  return ACTED;
}

async function typeByKeys(
  driver: PageDriver,
  element: DescribedElement,
  typing: Typing,
  platform: string,
  isStillThere: () => boolean,
): Promise<void> {
  if (typing.clear) {
    await selectAll(driver, platform);
    await press(driver, NAMED_KEYS.backspace);
  }
  // In a one-line field, a line break would send the form.
  const text = typing.text.replace(/\r\n?|\n/g, element.nodeName === 'INPUT' ? ' ' : '\n');
  for (const character of text) {
    if (!isStillThere())
      throw new Error('The page went to another document before the whole text was typed.');
    await typeCharacter(driver, character);
  }
}

function selectAll(driver: PageDriver, platform: string): Promise<void> {
  const a = keyOf('a')!;
  // Chrome on macOS runs no editing shortcut for a key that did not come from the keyboard.
  return platform === 'darwin'
    ? press(driver, a, MODIFIER_BITS.meta, ['selectAll'])
    : press(driver, a, MODIFIER_BITS.ctrl);
}

function typeCharacter(driver: PageDriver, character: string): Promise<unknown> {
  // As keys, Tab would move on to the next field, which may be a secret one, and Enter would send a chat message.
  if (character < ' ') return driver.send('Input.insertText', { text: character });
  const key = character === ' ' ? NAMED_KEYS.space : keyOf(character);
  return press(driver, key ?? { key: character, code: '', keyCode: 0, text: character });
}
