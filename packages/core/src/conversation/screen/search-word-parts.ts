export interface WordPart {
  text: string;
  isMatch: boolean;
}

/** Splits a text at every match of the search text, in any letter case. Special characters have no meaning. */
export function searchWordParts(text: string, words: string): WordPart[] {
  if (words.trim() === '') return [{ text, isMatch: false }];
  const literal = words.replace(/[.*+?^${}()|[\]\\]/g, '\\$&');
  return text
    .split(new RegExp(`(${literal})`, 'i'))
    .map((piece, index) => ({ text: piece, isMatch: index % 2 === 1 }))
    .filter((part) => part.text !== '');
}
