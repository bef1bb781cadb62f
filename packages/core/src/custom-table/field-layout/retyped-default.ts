import type { CustomTableField } from '../field/custom-table-field';
import { listValueOf } from '../field-input/typed-values';
import { CURRENT_USER } from './card-settings';
import { CURRENT_MOMENT, misfitLineOf } from './fitting-default';

/**
 * Converts a view's Default Value after the type of its field was changed. A choice becomes its name, because people
 * cannot read its id. Markers such as `current_user` are removed, because the new type would show them as text, and so are
 * words that the new type does not accept. Undefined when nothing is left.
 */
export function retypedDefault(
  was: Pick<CustomTableField, 'type' | 'options'>,
  now: Pick<CustomTableField, 'type'>,
  value: unknown,
): unknown {
  if (was.type === now.type) return value;
  const items = listValueOf(value).flatMap((item) => {
    if (item === CURRENT_USER || item === CURRENT_MOMENT) return [];
    const words = was.type === 'select' ? was.options?.find(({ id }) => id === item)?.name : item;
    return words === undefined || misfitLineOf(now, words) ? [] : [words];
  });
  return Array.isArray(value) && items.length > 0 ? items : items[0];
}
