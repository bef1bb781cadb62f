/*
 * Reduces a message to plain words and puts each part that matches the search in a `mark` element.
 */
import { drawnText } from '@velmora/core/custom-table/field-input/long-text';
import { searchWordParts } from '@velmora/core/conversation/screen/search-word-parts';
import { tablesAsWords } from '@velmora/core/markdown/tables-as-words';

/** Plain text in which the search words are highlighted. */
export function MarkedWords({ text, words }: { text: string; words: string }) {
  // The text is converted before it is split, so the matches are found in the words that are
  // shown.
  return searchWordParts(tablesAsWords(drawnText(text)), words).map((part, index) =>
    part.isMatch ? (
      <mark key={index} className="rounded-xs bg-petal-orange-deep text-ink">
        {part.text}
      </mark>
    ) : (
      part.text
    ),
  );
}
