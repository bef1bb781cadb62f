import { ownValue } from '../../value/own-value';
import { shownChoices } from './choices/saved-choice';
import { switchIsOn } from './field-values';
import type { NodeField, ShowRule } from './node-type';

// The rules depend only on values, not on whether other fields are visible, so there are no circular rules. A hidden
// field keeps its value.

type Values = Readonly<Record<string, unknown>>;

/**
 * The value of `key` for a rule. It is taken from the field's own level. Only if the key is missing there, it is taken
 * from the form around it. A cleared field counts as present.
 */
export const heldValue = (key: string, values: Values, outer: Values): unknown =>
  ownValue(Object.hasOwn(values, key) ? values : outer, key) ?? null;

/** Whether all conditions of the rule are met. */
const ruleHolds = (rule: ShowRule, values: Values, outer: Values): boolean =>
  Object.entries(rule).every(([key, wanted]) => {
    const held = heldValue(key, values, outer);
    if (Array.isArray(wanted)) return wanted.includes(held);
    if (typeof wanted === 'boolean' && held !== null) return switchIsOn(held) === wanted;
    return wanted === held;
  });

/** `values` are those of the field's own level, as returned by `shownChoices`. */
export function isFieldVisible(
  { showWhen = {} }: Pick<NodeField, 'showWhen'>,
  values: Values,
  outer: Values = {},
): boolean {
  const rules = Array.isArray(showWhen) ? (showWhen as ShowRule[]) : [showWhen as ShowRule];
  return rules.length === 0 || rules.some((rule) => ruleHolds(rule, values, outer));
}

/** The visible fields at the top level of a form. */
export function visibleFields(fields: readonly NodeField[], values: Values, isPrivateWorkflow = false) {
  const shown = shownChoices(fields, values);
  return fields.filter(
    (field) => !(isPrivateWorkflow && field.hiddenOnPrivateWorkflow) && isFieldVisible(field, shown),
  );
}
