import { atFirstUse } from '../value/at-first-use';
import type { PickerOption } from './picker-option';
import { noneWords } from '../async/read';

/** The comparison of every option search: letter case and accents do not count. Making one is slow. */
const collator = atFirstUse(() => new Intl.Collator('en', { usage: 'search', sensitivity: 'base' }));

export const NO_MATCHING_OPTION = noneWords('沒有符合的選項');

/** The options whose label, or hint when hints are searched, contains the typed text. */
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
