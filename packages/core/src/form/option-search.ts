import { atFirstUse } from '../value/at-first-use';
import type { PickerOption } from './picker-option';
import { noneWords } from '../async/read';

/** Compares texts without regard to letter case and accents. It is slow to create. */
const collator = atFirstUse(() => new Intl.Collator('en', { usage: 'search', sensitivity: 'base' }));

export const NO_MATCHING_OPTION = noneWords('沒有符合的選項');

/** The options whose label contains the typed text. With `searchHints`, their hints are searched too. */
export function matchingOptions<Option extends PickerOption>(
  options: readonly Option[],
  typed: string,
  searchHints = false,
): readonly Option[] {
  if (typed === '') return options;
  const words = typed.normalize();
  const hintWords = words.trim();
  return options.filter(
    (option) =>
      contains(option.label, words) ||
      (searchHints && option.hint !== undefined && contains(option.hint, hintWords)),
  );
}

function contains(text: string, words: string): boolean {
  const composed = text.normalize();
  if (composed.includes(words)) return true;
  for (let start = 0; start + words.length <= composed.length; start++) {
    if (collator().compare(composed.slice(start, start + words.length), words) === 0) return true;
  }
  return false;
}
