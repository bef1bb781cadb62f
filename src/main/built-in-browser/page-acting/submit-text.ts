import { systemTimers } from '@velmora/core/time/timers';
import { nullIfRefused } from '../chrome/cdp-connection';
import type { PageDriver } from '../tab-page/page-driver';
import { mustFindFocus } from './focused-element';
import { NAMED_KEYS, press } from './keys';
import { elementCaller } from './page-elements';

const LOOK_EVERY_MS = 100;
const MOST_SEARCH_MS = 3_000;

interface OtherOption {
  name: string;
  isHighlighted: boolean;
}

/**
 * Returns the option that Enter would choose from the field's open list, if it lacks a word of the text. Some lists do not
 * tell which option is highlighted. It is then usually the first.
 */
const OTHER_OPTION = `function (text) {
  const named = (attribute) => this.getRootNode().getElementById(this.getAttribute(attribute));
  const highlighted = named('aria-activedescendant');
  const option = highlighted ?? named('aria-controls')?.querySelector('[role=option]:not([aria-disabled=true])');
  const isOpen = this.getAttribute('aria-expanded') !== 'false' && option?.checkVisibility();
  if (!isOpen || !option.matches('[role=option]')) return null;
  const plain = (part) => part.normalize('NFKC').toLowerCase();
  const name = option.ariaLabel || option.textContent;
  const letters = plain(name + option.textContent).replace(/[^\\p{L}\\p{N}]/gu, '');
  const words = plain(text).match(/[\\p{L}\\p{N}]+/gu) ?? [];
  if (words.every((word) => letters.includes(word))) return null;
  return { name: name.trim().slice(0, 80), isHighlighted: highlighted !== null };
}`;

/**
 * Presses Enter after the text was typed. Many lists only search once nobody has typed for a moment, or ask their server.
 * Until then, Enter would choose from the old list, such as another customer.
 */
export async function submitText(driver: PageDriver, text: string): Promise<void> {
  for (let waited = 0; ; waited += LOOK_EVERY_MS) {
    const focused = await mustFindFocus(driver);
    const look = async (frameId: string, backendNodeId: number) =>
      (await elementCaller(driver, frameId, backendNodeId))(OTHER_OPTION, {
        value: text,
      }) as Promise<OtherOption | null | undefined>;
    // The page may have replaced the field.
    const other = focused && (await look(focused.frameId, focused.backendNodeId).catch(nullIfRefused));
    if (!other) break;
    if (waited >= MOST_SEARCH_MS) {
      if (!other.isHighlighted) break;
      throw new Error(
        `The text was typed, but Enter was not pressed: it would choose ${JSON.stringify(other.name)} from the list.`,
      );
    }
    await new Promise<void>((resolve) => void systemTimers.after(LOOK_EVERY_MS, resolve));
  }
  await press(driver, NAMED_KEYS.enter);
}
