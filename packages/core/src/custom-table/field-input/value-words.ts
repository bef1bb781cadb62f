/*
 * Turns a value into one line of text. `valueWords` finds the input kind of the field and hands
 * field and value to the function for that kind, which reuses the readers of the inputs.
 */
import { datetimeDraftOf, draftTexts, pickerShowsTime } from '../../datetime/datetime-picker-draft';
import type { CustomTableField } from '../field/custom-table-field';
import type { FieldInputKind } from '../field/field-type-traits';
import { UNKNOWN_PERSON_NAME } from '../field/person-value';
import { unknownValueText, VALUE_SEPARATOR } from '../field/unknown-value-text';
import { checkboxWords } from './checkbox-words';
import { datetimeValueOf } from './datetime-value';
import { fieldInputKind } from './field-input-kind';
import { multiSelectValueOf } from './option-values';
import { pickedUsers } from './people-values';
import { linkedRowLabel } from './pick-words';
import { relationValueOf } from './relation-values';
import { systemFieldText } from './system-field-text';

type WordsOf = (field: CustomTableField, value: unknown) => string;

const inWords: WordsOf = (_, value) => unknownValueText(value);

/**
 * Names follow the order of the field's options, not that of the value. Ids without an option are
 * left out.
 */
const optionNames: WordsOf = ({ options }, value) => {
  const picked = multiSelectValueOf(value);
  return (options ?? [])
    .filter(({ id }) => picked.includes(id))
    .map(({ name }) => name)
    .join(VALUE_SEPARATOR);
};

/**
 * The `Record` type makes a missing kind a compile error.
 */
const WORDS_OF_KIND: Record<FieldInputKind, WordsOf> = {
  text: inWords,
  chips: inWords,
  datetime(field, value) {
    const isRange = field.datetime_mode === 'range';
    const showsTime = pickerShowsTime({ mode: field.datetime_mode });
    const draft = datetimeDraftOf(datetimeValueOf(value), isRange, showsTime);
    const { startText, endText } = draftTexts(draft, isRange, showsTime);
    // Dropping empty texts first avoids a stray ` ~ ` when only one end is set.
    return [startText, endText].filter((text) => text !== '').join(' ~ ');
  },
  // Only `true` itself counts as on; null, 1 or `'true'` give the words for off.
  checkbox: (field, value) => checkboxWords(field)[value === true ? 'on' : 'off'],
  select: optionNames,
  'multi-select': optionNames,
  // No known people are passed, so a name can only come from the value itself.
  user: (field, value) =>
    pickedUsers(field, value)
      .map(({ name }) => name ?? UNKNOWN_PERSON_NAME)
      .join(VALUE_SEPARATOR),
  picture: () => '',
  // Rows counted in `unseen` add nothing to the text.
  relation: (_, value) => relationValueOf(value).rows.map(linkedRowLabel).join(VALUE_SEPARATOR),
  system: (field, value) => systemFieldText(field, value),
  'row-id': inWords,
  rollup: inWords,
  formula: inWords,
  unknown: inWords,
};

/** A value as plain text, the same as its input shows. */
export const valueWords: WordsOf = (field, value) => WORDS_OF_KIND[fieldInputKind(field)](field, value);
