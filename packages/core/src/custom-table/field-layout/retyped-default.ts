import type { CustomTableField } from '../field/custom-table-field';
import { listValueOf } from '../field-input/typed-values';
import { CURRENT_USER } from './card-settings';
import { CURRENT_MOMENT } from './fitting-default';

/**
 * A view's Default Value once its field has another type. A choice passes on by its name, since nobody can read its id,
 * and a marker such as `current_user` would be a text like any other. Undefined when nothing is left.
 */
export function retypedDefault(
  was: Pick<CustomTableField, 'type' | 'options'>,
  now: Pick<CustomTableField, 'type'>,
  value: unknown,
): unknown {
  if (was.type === now.type) return value;
  const items = listValueOf(value).flatMap((item) => {
    if (item === CURRENT_USER || item === CURRENT_MOMENT) return [];
    return was.type === 'select' ? (was.options?.find(({ id }) => id === item)?.name ?? []) : [item];
  });
  return Array.isArray(value) && items.length > 0 ? items : items[0];
}
