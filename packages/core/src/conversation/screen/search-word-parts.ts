export interface WordPart {
  text: string;
  isMatch: boolean;
}

/** Cuts a text at every match of the search words, which are taken literally and in any letter case. */
export function searchWordParts(text: string, words: string): WordPart[] {
  if (words.trim() === '') return [{ text, isMatch: false }];
  const literal = words.replace(/[.*+?^${}()|[\]\\]/g, '\\$&');
  return text
    .split(new RegExp(`(${literal})`, 'i'))
    .map((piece, index) => ({ text: piece, isMatch: index % 2 === 1 }))
    .filter((part) => part.text !== '');
}
