import { ownValue } from '../../value/own-value';
import { shownChoices } from './choices/saved-choice';
import { switchIsOn } from './field-values';
import type { NodeField, ShowRule } from './node-type';

// A rule is read against the values, never against whether the field that it names is on the screen, so there are no
// circles. Hiding a field leaves its value alone.

type Values = Readonly<Record<string, unknown>>;

/**
 * What a rule sees under a key: the value of the field's own level, and only if that level lacks the key, the value of
 * the form around it. A box that was cleared answers for itself.
 */
export const heldValue = (key: string, values: Values, outer: Values): unknown =>
  ownValue(Object.hasOwn(values, key) ? values : outer, key) ?? null;

/** Whether every key of the rule holds. */
export const ruleHolds = (rule: ShowRule, values: Values, outer: Values): boolean =>
  Object.entries(rule).every(([key, wanted]) => {
    const held = heldValue(key, values, outer);
    if (Array.isArray(wanted)) return wanted.includes(held);
    if (typeof wanted === 'boolean' && held !== null) return switchIsOn(held) === wanted;
    return wanted === held;
  });

/** `values` are those of the field's own level, as `shownChoices` returns them. */
export function isFieldVisible(
  { showWhen = {} }: Pick<NodeField, 'showWhen'>,
  values: Values,
  outer: Values = {},
): boolean {
  const rules = Array.isArray(showWhen) ? (showWhen as ShowRule[]) : [showWhen as ShowRule];
  return rules.length === 0 || rules.some((rule) => ruleHolds(rule, values, outer));
}

/** The fields at the top of a form that are on the screen. */
export function visibleFields(fields: readonly NodeField[], values: Values, isPrivateWorkflow = false) {
  const shown = shownChoices(fields, values);
  return fields.filter(
    (field) => !(isPrivateWorkflow && field.hiddenOnPrivateWorkflow) && isFieldVisible(field, shown),
  );
}
