import type { CustomTableFieldType } from '../field/field-type';
import { fieldTypeTraits, isKnownFieldType } from '../field/field-type-traits';
import type { FieldDraft } from './field-draft';
import { FIXED_TRUE_WORDS, readsAs } from './reads-as';

/** Whether a change may delete some stored values (`risky`) or deletes all of them (`wipe`). */
export type WarningLevel = 'risky' | 'wipe';

type Typed = Pick<FieldDraft, 'type' | 'options' | 'checkbox_true_text'>;

/** All types whose value is calculated by the site are treated as one. */
type TypeGroup =
  | Exclude<
      CustomTableFieldType,
      'created_at' | 'updated_at' | 'created_by' | 'row_id' | 'rollup' | 'formula'
    >
  | 'system';

const GROUPS: readonly TypeGroup[] = [
  'string',
  'number',
  'datetime',
  'checkbox',
  'url',
  'email',
  'phone',
  'select',
  'user',
  'picture',
  'relation',
  'system',
];

/**
 * The effect of a change from the type of the row to that of the column, in the order of `GROUPS`: **s**afe, **r**isky
 * or **w**ipe. For a 核取方塊, it **d**epends on its texts.
 */
const LEVELS: Record<TypeGroup, string> = {
  string: 's r r d r r r r r r w w',
  number: 's s w d w w r r w w w w',
  datetime: 's w s d w w w r w w w w',
  checkbox: 'r d d s d d d d d w w w',
  url: 'r w w d s w w r w r w w',
  email: 's w w d w s w r r w w w',
  phone: 's r w d w w s r w w w w',
  select: 's r r d r r r s r w w w',
  user: 's w w d w s w r s w w w',
  picture: 's w w w s w w w w s w w',
  relation: 'w w w w w w w w w w s w',
  system: 'w w w w w w w w w w w w',
};

const groupOf = (type: CustomTableFieldType): TypeGroup =>
  fieldTypeTraits(type).takesWrites ? (type as TypeGroup) : 'system';

/** Null if nothing is lost. The site converts the values, and this predicts the result. */
export function typeChangeCost(saved: Typed, next: Typed): WarningLevel | null {
  if (saved.type === next.type || !isKnownFieldType(saved.type) || !isKnownFieldType(next.type)) return null;
  const level = LEVELS[groupOf(saved.type)].split(' ')[GROUPS.indexOf(groupOf(next.type))];
  if (level === 'd') return checkboxLevel(saved, next);
  return level === 's' ? null : level === 'r' ? 'risky' : 'wipe';
}

/** When a 核取方塊 is converted, a ticked box corresponds to its text for "on". */
function checkboxLevel(saved: Typed, next: Typed): WarningLevel {
  const isKept =
    saved.type === 'checkbox'
      ? readsAs(next.type, saved.checkbox_true_text, next.options)
      : [next.checkbox_true_text, ...FIXED_TRUE_WORDS].some((words) =>
          readsAs(saved.type, words, saved.options),
        );
  return isKept ? 'risky' : 'wipe';
}
