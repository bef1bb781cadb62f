import { mentionedNameAt } from '../../markdown/mention-rule';
import type { PaletteCollection } from '../palette-collection';

/** A trigger character before the caret, with the text that was typed after it. */
export interface PaletteQuery {
  trigger: string;
  typed: string;
  /** The position of the trigger in the text. */
  start: number;
  end: number;
}

/**
 * A trigger counts only at the beginning of a word. Its menu may still be without items, because they are being loaded.
 */
export function paletteQueryAt(
  text: string,
  caret: number,
  palettes: readonly PaletteCollection[],
): PaletteQuery | null {
  let start = caret;
  while (start > 0 && !/\s/.test(text.charAt(start - 1))) start -= 1;
  const word = text.slice(start, caret);
  const trigger = palettes.find((each) => word.startsWith(each.trigger))?.trigger;
  return trigger ? { trigger, typed: word.slice(trigger.length), start, end: caret } : null;
}

/** Whether an item was typed by hand and more text follows it. Chinese text has no space between them. */
export function hasTextAfterItem(typed: string, { trigger, items, insertOf }: PaletteCollection): boolean {
  const names = items.map((item) => insertOf(item).slice(trigger.length));
  const written = mentionedNameAt(`@${typed}`, 0, names);
  return written !== undefined && written.length < typed.length;
}
