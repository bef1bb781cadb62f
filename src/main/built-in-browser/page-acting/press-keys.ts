import { type ActAnswer, ACTED, type ActingPage, isDownloadLink, SECRET_FIELD } from './acting-page';
import { type AgentClipboard, clipboardWorkOf, workWithClipboard } from './agent-clipboard';
import { mustFindFocus } from './focused-element';
import { type KeyCombination, NAMED_KEYS, press, typesText } from './keys';
import { secrecyOf } from './secret-fields';

/** Pressed wherever the focus is, even in another website's frame: they only lead out of a frame or a field. */
const ALWAYS_PRESSED = ['Tab', 'Escape'];

/** Presses a key for whatever has the focus, unless that is a frame of another website. */
export async function pressKeys(
  { driver, downloadExpected }: ActingPage,
  combination: KeyCombination,
  clipboard: AgentClipboard,
): Promise<ActAnswer> {
  const { key, modifiers } = combination;
  if (!ALWAYS_PRESSED.includes(key.key)) {
    const focused = await mustFindFocus(driver);
    const work = clipboardWorkOf(combination);
    const secrecy = focused && (await secrecyOf(driver, focused.frameId, focused.backendNodeId));
    if (secrecy?.takesNoText && (typesText(combination) || work === 'paste')) return SECRET_FIELD;
    if (secrecy?.hidesValue && work && work !== 'paste') return SECRET_FIELD;
    if (work) return workWithClipboard(driver, focused, work, clipboard);
    if (focused && key === NAMED_KEYS.enter && isDownloadLink(focused)) downloadExpected();
  }
  await press(driver, key, modifiers);
  return ACTED;
}
