import { ownValue } from '../../../value/own-value';
import { asExpression, isExpression } from '../expression/expression-value';
import { choiceOf, wholeNumberIn } from '../field-values';
import { plainObjectOf, textOf } from '../held-values';
import type { NodeField } from '../node-type';

// Graphs from other programs store options in several forms. A select shows the option that the workflow would use, and
// saves a new one in the same form as before. The site has the same rules.

type Values = Readonly<Record<string, unknown>>;

/** The option that a select for a single value shows. The saved value is not changed until the person picks another. */
export function shownChoice(value: unknown, field: NodeField): unknown {
  if (field.typedWord) {
    if (!isScalar(value)) return field.default;
    return holdsATypedWord(value, field) ? field.typedWord.choice : textOf(value);
  }

  const held = choiceIn(value, field);
  // An object without an option in it matches nothing, so the select shows nothing as picked.
  if (held === undefined && plainObjectOf(value)) return value;
  if (isBlankChoice(held)) {
    if (field.blankReads !== undefined && !field.multiple) return field.blankReads;
    if (field.blankReadsDefault) return field.default;
  }
  const choice = numberIn(held, field) ?? held;
  return aliasOf(choice, field) ?? choiceOfTheSameLetters(choice, field) ?? choice;
}

/** The value of a field after it was changed to an expression. A typed text is kept. */
export const asShownExpression = (value: unknown, field: NodeField): string =>
  asExpression(holdsATypedWord(value, field) ? value : shownChoice(value, field));

/** A copy of the values in which every select for a single value has the option that it shows. */
export function shownChoices(fields: readonly NodeField[], values: Values): Record<string, unknown> {
  const shown = fields
    .filter(({ multiple }) => !multiple)
    .map((field) => [field.key, shownChoice(ownValue(values, field.key), field)] as const)
    .filter(([, choice]) => choice !== undefined && choice !== null);
  return { ...values, ...Object.fromEntries(shown) };
}

/** Whether a select with options from the site can be cleared. */
export function offersClear(value: unknown, field: NodeField): boolean {
  if (!field.blankReadsDefault) return true;
  const shown = shownChoice(value, field) ?? null;
  return shown !== null && choiceOf(shown) !== choiceOf(field.default);
}

/** The value of a field after an option was picked. */
export function withPickedChoice(value: unknown, field: NodeField, picked: unknown): unknown {
  const { choiceKey } = field;
  const map = plainObjectOf(value);
  if (choiceKey === undefined || !map) return wordFor(value, field, picked);
  return { ...map, [choiceKey]: wordFor(ownValue(map, choiceKey), field, picked) };
}

/** If the previous value was another program's name for an option, the new option is saved by such a name too. */
function wordFor(value: unknown, field: NodeField, picked: unknown): unknown {
  if (aliasOf(value, field) === undefined) return picked;
  const [word] = Object.entries(field.aliases ?? {}).find(([, choice]) => choice === picked) ?? [];
  if (word === undefined) return picked;
  return typeof value === 'number' ? Number(word) : word;
}

/**
 * Whether the select treats the value as a typed text instead of an option. False for an expression, which the select
 * shows itself.
 */
export const holdsATypedWord = (value: unknown, { typedWord, options = [] }: NodeField): boolean =>
  typedWord !== undefined &&
  isScalar(value) &&
  !isExpression(value) &&
  !options.some((option) => String(option.value) === textOf(value));

/** Whether the value is blank by the rules of the workflow, which do not count no-break spaces as white space. */
const isBlankChoice = (value: unknown) =>
  value === undefined || value === null || (typeof value === 'string' && /^[ \t\n\r\0\v]*$/.test(value));

/** The option may be a property of an object. Undefined if the object does not have it. */
function choiceIn(value: unknown, { choiceKey }: NodeField): unknown {
  const map = plainObjectOf(value);
  if (choiceKey === undefined || !map) return value;
  const word = ownValue(map, choiceKey);
  return typeof word === 'string' && !isBlankChoice(word) ? word : undefined;
}

/** The number that the workflow reads from the value. Null if there is none. */
function numberIn(value: unknown, { rowChoices, numeric }: NodeField): number | null {
  const place = rowChoices ? placeIn(value) : null;
  return place ?? (numeric ? wholeNumberIn(value) : null);
}

/** The index of a row. */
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

/** `toLowerCase` would also change letters outside of ASCII, which the workflow distinguishes. */
const asciiLower = (text: string) => text.replace(/[A-Z]+/g, (letters) => letters.toLowerCase());

const isScalar = (value: unknown) => ['string', 'number', 'boolean'].includes(typeof value);
