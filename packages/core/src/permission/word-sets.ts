import type { GrantWord } from './permission-answer';

export const EDIT_WORD = 'edit';

type Held = readonly string[];
type Offered = readonly GrantWord[];

/** Whether a held word includes this one, as 編輯 includes 檢視. Its box is then ticked and cannot be pressed. */
export const isLocked = (word: string, held: Held, offered: Offered): boolean =>
  held.some((each) => includedBy(each, offered).has(word));

export const holdsWord = (word: string, held: Held, offered: Offered): boolean =>
  held.includes(word) || isLocked(word, held, offered);

/** The words that the new one includes leave the set, so that a tick and its untick lead back to the same set. */
export function withWordTicked(held: Held, word: string, offered: Offered): string[] {
  const included = includedBy(word, offered);
  return inOfferedOrder([...held.filter((each) => !included.has(each)), word], offered);
}

/** The widest of the words that it included take its place: unticking 編輯 leaves 檢視. */
export function withWordUnticked(held: Held, word: string, offered: Offered): string[] {
  const left = held.filter((each) => each !== word);
  const freed = [...includedBy(word, offered)].filter((each) => !holdsWord(each, left, offered));
  return inOfferedOrder([...left, ...freed.filter((each) => !isLocked(each, freed, offered))], offered);
}

/** Whether unticking leaves a word ticked. */
export const mayUntick = (word: string, held: Held, offered: Offered): boolean =>
  withWordUnticked(held, word, offered).length > 0;

export const wordSetLabels = (held: Held, offered: Offered): string[] =>
  offered.filter(({ value }) => held.includes(value)).map(({ label }) => label);

const inOfferedOrder = (held: Held, offered: Offered) =>
  offered.map(({ value }) => value).filter((value) => held.includes(value));

/** Follows chains, for a site that names only the next narrower word. */
function includedBy(word: string, offered: Offered): Set<string> {
  const reached = new Set([word]);
  for (const each of reached) {
    for (const narrower of offered.find(({ value }) => value === each)?.includes ?? []) reached.add(narrower);
  }
  reached.delete(word);
  return reached;
}
