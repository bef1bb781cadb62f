import { ownValue } from '../../../value/own-value';
import { asExpression, isExpression } from '../expression/expression-value';
import { choiceOf, wholeNumberIn } from '../field-values';
import { plainObjectOf, textOf } from '../held-values';
import type { NodeField } from '../node-type';

// A picker draws the choice by which the node runs, in whatever form the graph holds it, and a pick is written back in
// that form. The site reads the same declarations by the same rules.

type Values = Readonly<Record<string, unknown>>;

/** The choice that a picker of one draws. The saved value stays as it is until somebody picks. */
export function shownChoice(value: unknown, field: NodeField): unknown {
  if (field.typedWord) {
    if (!isScalar(value)) return field.default;
    return holdsATypedWord(value, field) ? field.typedWord.choice : textOf(value);
  }

  const held = choiceIn(value, field);
  // A map without a choice in it equals no option, so the picker shows nothing picked.
  if (held === undefined && plainObjectOf(value)) return value;
  if (isBlankChoice(held)) {
    if (field.blankReads !== undefined && !field.multiple) return field.blankReads;
    if (field.blankReadsDefault) return field.default;
  }
  const choice = numberIn(held, field) ?? held;
  return aliasOf(choice, field) ?? choiceOfTheSameLetters(choice, field) ?? choice;
}

/** What a field holds once it was switched to an Expression. A typed word stays the word that it is. */
export const asShownExpression = (value: unknown, field: NodeField): string =>
  asExpression(holdsATypedWord(value, field) ? value : shownChoice(value, field));

/** A copy of the values in which every picker of one holds the choice that it draws. */
export function shownChoices(fields: readonly NodeField[], values: Values): Record<string, unknown> {
  const shown = fields
    .filter(({ multiple }) => !multiple)
    .map((field) => [field.key, shownChoice(ownValue(values, field.key), field)] as const)
    .filter(([, choice]) => choice !== undefined && choice !== null);
  return { ...values, ...Object.fromEntries(shown) };
}

/** Whether a picker with choices from the site can be cleared. */
export function offersClear(value: unknown, field: NodeField): boolean {
  if (!field.blankReadsDefault) return true;
  const shown = shownChoice(value, field) ?? null;
  return shown !== null && choiceOf(shown) !== choiceOf(field.default);
}

/** The value of a field after a pick. */
export function withPickedChoice(value: unknown, field: NodeField, picked: unknown): unknown {
  const { choiceKey } = field;
  const map = plainObjectOf(value);
  if (choiceKey === undefined || !map) return wordFor(value, field, picked);
  return { ...map, [choiceKey]: wordFor(ownValue(map, choiceKey), field, picked) };
}

/** A pick that replaces another program's word for a choice is written as such a word too. */
export function wordFor(value: unknown, field: NodeField, picked: unknown): unknown {
  if (aliasOf(value, field) === undefined) return picked;
  const [word] = Object.entries(field.aliases ?? {}).find(([, choice]) => choice === picked) ?? [];
  if (word === undefined) return picked;
  return typeof value === 'number' ? Number(word) : word;
}

/**
 * Whether the picker reads the value as a word that was typed in place of a choice. An Expression is none: the picker
 * draws it itself, and the box for the word would show it a second time.
 */
export const holdsATypedWord = (value: unknown, { typedWord, options = [] }: NodeField): boolean =>
  typedWord !== undefined &&
  isScalar(value) &&
  !isExpression(value) &&
  !options.some((option) => String(option.value) === textOf(value));

/** Blank as the run trims: a text of no-break spaces is a word. */
const isBlankChoice = (value: unknown) =>
  value === undefined || value === null || (typeof value === 'string' && /^[ \t\n\r\0\v]*$/.test(value));

/** The choice may sit in a map beside other keys. Undefined for such a map that holds none. */
function choiceIn(value: unknown, { choiceKey }: NodeField): unknown {
  const map = plainObjectOf(value);
  if (choiceKey === undefined || !map) return value;
  const word = ownValue(map, choiceKey);
  return typeof word === 'string' && !isBlankChoice(word) ? word : undefined;
}

/** The number that the run reads in the choice, if it reads one. */
function numberIn(value: unknown, { rowChoices, numeric }: NodeField): number | null {
  const place = rowChoices ? placeIn(value) : null;
  return place ?? (numeric ? wholeNumberIn(value) : null);
}

/** The place of a row. */
function placeIn(value: unknown): number | null {
  if (typeof value === 'string') return /^-?\d+$/.test(value) ? Number(value) + 0 : null;
  return Number.isInteger(value) && Math.abs(value as number) <= 2 ** 53 ? (value as number) : null;
}

const aliasOf = (word: unknown, { aliases }: NodeField): unknown =>
  typeof word === 'string' || typeof word === 'number' ? ownValue(aliases, String(word)) : undefined;

function choiceOfTheSameLetters(word: unknown, { anyLetterCase, options = [] }: NodeField) {
  if (!anyLetterCase || typeof word !== 'string') return undefined;
  const wanted = asciiLower(word);
  return options.find(({ value }) => typeof value === 'string' && asciiLower(value) === wanted)?.value;
}

/** `toLowerCase` would also fold other letters, such as the Kelvin sign, which the run tells apart. */
const asciiLower = (text: string) => text.replace(/[A-Z]+/g, (letters) => letters.toLowerCase());

const isScalar = (value: unknown) => ['string', 'number', 'boolean'].includes(typeof value);
