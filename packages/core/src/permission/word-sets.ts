import type { GrantWord } from './permission-answer';

export const EDIT_WORD = 'edit';

type Held = readonly string[];
type Offered = readonly GrantWord[];

/**
 * Whether the permission is included in another selected one, as 檢視 is in 編輯. It is then shown as selected and
 * disabled.
 */
export const isLocked = (word: string, held: Held, offered: Offered): boolean =>
  held.some((each) => includedBy(each, offered).has(word));

export const holdsWord = (word: string, held: Held, offered: Offered): boolean =>
  held.includes(word) || isLocked(word, held, offered);

/**
 * Removes the permissions that the new one includes, so that selecting and deselecting it gives the same result as
 * before.
 */
export function withWordTicked(held: Held, word: string, offered: Offered): string[] {
  const included = includedBy(word, offered);
  return inOfferedOrder([...held.filter((each) => !included.has(each)), word], offered);
}

/** The largest permission that was included takes its place. For example, deselecting 編輯 leaves 檢視. */
export function withWordUnticked(held: Held, word: string, offered: Offered): string[] {
  const left = held.filter((each) => each !== word);
  const freed = [...includedBy(word, offered)].filter((each) => !holdsWord(each, left, offered));
  return inOfferedOrder([...left, ...freed.filter((each) => !isLocked(each, freed, offered))], offered);
}

/** Whether at least one permission remains after deselecting this one. */
export const mayUntick = (word: string, held: Held, offered: Offered): boolean =>
  withWordUnticked(held, word, offered).length > 0;

export const wordSetLabels = (held: Held, offered: Offered): string[] =>
  offered.filter(({ value }) => held.includes(value)).map(({ label }) => label);

const inOfferedOrder = (held: Held, offered: Offered) =>
  offered.map(({ value }) => value).filter((value) => held.includes(value));

/** Includes indirect ones, because the site may only name the next smaller permission. */
function includedBy(word: string, offered: Offered): Set<string> {
  const reached = new Set([word]);
  for (const each of reached) {
    for (const narrower of offered.find(({ value }) => value === each)?.includes ?? []) reached.add(narrower);
  }
  reached.delete(word);
  return reached;
}
