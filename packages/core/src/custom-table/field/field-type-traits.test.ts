/*
 * Checks the lookups over the table of field types: a name outside the table gets traits that
 * permit nothing, the picker positions put the types in one fixed order, and the statistics of a
 * formula follow from its result.
 */
import { expect, test } from 'vitest';
import { fieldTypesWhere, fieldTypeTraits, isKnownFieldType } from './field-type-traits';
import { formulaStatisticGroups } from './formula-statistic-groups';

test.each(['', 'toString', 'constructor', 'location'])(
  'a field of the unknown type "%s" can only be read',
  (type) => {
    expect(isKnownFieldType(type)).toBe(false);
    const traits = fieldTypeTraits(type);
    expect(traits.inputKind({ is_multiple: true })).toBe('unknown');
    expect(Object.values(traits).filter((fact) => fact === true)).toEqual([]);
  },
);

test('the types are offered in the order of the type picker', () => {
  // The `!` holds while each type has a position. A null would be subtracted as 0 and sort beside
  // `string`.
  const offered = fieldTypesWhere(() => true).toSorted(
    (one, other) => fieldTypeTraits(one).pickerOrder! - fieldTypeTraits(other).pickerOrder!,
  );
  expect(offered.join(' ')).toBe(
    'string number select checkbox datetime url email phone user picture relation rollup formula ' +
      'created_by created_at updated_at row_id',
  );
});

test('a formula offers the statistics that its result supports', () => {
  const groups = (formula_result_type: string | null, broken: string | null = null) =>
    formulaStatisticGroups({ formula_result_type, broken }).join(' ');
  expect(groups('number')).toBe('count percent calculate');
  expect(groups('date')).toBe('count percent date');
  // The groups are in a `Map`, which has no inherited entries, so this name adds none.
  expect(groups('constructor')).toBe('count percent');
  expect(groups(null)).toBe('');
  expect(groups('number', 'formula_unfit')).toBe('');
});
