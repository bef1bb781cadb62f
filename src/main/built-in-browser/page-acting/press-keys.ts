import { nullIfRefused } from '../chrome/cdp-connection';
import { WINDOW_MAY_WAIT } from '../tab-page/page-holdups';
import { ACT_WORLD, evaluateIn } from '../tab-page/page-elements';
import { secrecyOf } from '../tab-page/secret-fields';
import { type ActAnswer, ACTED, type ActingPage, isDownloadLink, SECRET_FIELD } from './acting-page';
import { type AgentClipboard, clipboardWorkOf, workWithClipboard } from './agent-clipboard';
import { mustFindFocus } from './focused-element';
import { type KeyCombination, NAMED_KEYS, press, typesText } from './keys';

/**
 * Pressed wherever the focus is, even in another website's frame, because they only move the focus out of a frame or
 * a field.
 */
const ALWAYS_PRESSED = ['Tab', 'Escape'];

/**
 * Remembers whether the key reached the document. Counts as arrived for a PDF, because Chrome sends its keys to the
 * frame of its own viewer.
 */
const WATCH_KEY = `(() => {
  globalThis.keyArrived = document.contentType === 'application/pdf';
  addEventListener('keydown', () => (globalThis.keyArrived = true), { capture: true, once: true });
})()`;

/** Presses a key in the focused element, unless that is a frame of another website. */
export async function pressKeys(
  { driver, downloadExpected }: ActingPage,
  combination: KeyCombination,
  clipboard: AgentClipboard,
): Promise<ActAnswer> {
  const { key, modifiers } = combination;
  if (ALWAYS_PRESSED.includes(key.key)) {
    await press(driver, key, modifiers);
    return ACTED;
  }
  const focused = await mustFindFocus(driver);
  const work = clipboardWorkOf(combination);
  const secrecy = focused && (await secrecyOf(driver, focused.frameId, focused.backendNodeId));
  if (secrecy?.takesNoText && (typesText(combination) || work === 'paste')) return SECRET_FIELD;
  if (secrecy?.hidesValue && work && work !== 'paste') return SECRET_FIELD;
  if (work) return workWithClipboard(driver, focused, work, clipboard);
  if (focused && key === NAMED_KEYS.enter && isDownloadLink(focused)) downloadExpected();

  const inFrame = (expression: string) =>
    evaluateIn(driver, focused?.frameId ?? driver.mainFrameId, ACT_WORLD, expression);
  await inFrame(WATCH_KEY);
  await press(driver, key, modifiers);
  return {
    ok: true,
    async confirm() {
      // The key may have led to another document.
      const hasArrived = await inFrame('globalThis.keyArrived').catch(nullIfRefused);
      if (hasArrived === false)
        throw new Error(`It is not known whether the key has reached the page. ${WINDOW_MAY_WAIT}`);
    },
  };
}
