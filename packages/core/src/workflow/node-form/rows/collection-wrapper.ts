import { ownValue } from '../../../value/own-value';
import { objectOf, plainObjectOf } from '../held-values';
import type { NodeField } from '../node-type';

type Collection = Pick<NodeField, 'wrapperKey' | 'rowsKey' | 'typeLists'>;

/** The object that contains the rows beside keys that other fields use, such as how conditions are combined. */
export function wrapperOf(held: unknown, { wrapperKey }: Collection): Record<string, unknown> | undefined {
  const map = plainObjectOf(held);
  return wrapperKey !== undefined && objectOf(ownValue(map, wrapperKey)) ? map : undefined;
}

/** The list or object with the rows, wherever it is in the saved value. */
export function rowsHeldIn(held: unknown, field: Collection): unknown {
  if (field.rowsKey !== undefined) return ownValue(objectOf(held), field.rowsKey);
  const wrapper = wrapperOf(held, field);
  return wrapper ? ownValue(wrapper, field.wrapperKey!) : held;
}

/** The saved value with other rows in the same place. Not for rows in separate lists by type. */
export function collectionValue(held: unknown, field: Collection, rows: unknown): unknown {
  if (field.rowsKey !== undefined) return { ...plainObjectOf(held), [field.rowsKey]: rows };
  const wrapper = wrapperOf(held, field);
  return wrapper ? { ...wrapper, [field.wrapperKey!]: rows } : rows;
}

/** The types whose lists contain the rows, in their order. Null if all rows are in one list. */
export function heldTypeLists(held: unknown, field: Collection): string[] | null {
  const map = plainObjectOf(held);
  const types = Object.keys(field.typeLists ?? {});
  const holdsOne = types.some((type) => objectOf(ownValue(map, type)));
  return holdsOne && !wrapperOf(held, field) ? types : null;
}
