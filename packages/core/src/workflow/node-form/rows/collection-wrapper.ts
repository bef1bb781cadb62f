import { ownValue } from '../../../value/own-value';
import { objectOf, plainObjectOf } from '../held-values';
import type { NodeField } from '../node-type';

type Collection = Pick<NodeField, 'wrapperKey' | 'rowsKey' | 'typeLists'>;

/** The map in which the rows sit beside keys that other fields read, such as the way in which conditions combine. */
export function wrapperOf(held: unknown, { wrapperKey }: Collection): Record<string, unknown> | undefined {
  const map = plainObjectOf(held);
  return wrapperKey !== undefined && objectOf(ownValue(map, wrapperKey)) ? map : undefined;
}

/** The list or map of the rows, wherever the saved value keeps it. */
export function rowsHeldIn(held: unknown, field: Collection): unknown {
  if (field.rowsKey !== undefined) return ownValue(objectOf(held), field.rowsKey);
  const wrapper = wrapperOf(held, field);
  return wrapper ? ownValue(wrapper, field.wrapperKey!) : held;
}

/** The saved value with another list of rows, which goes where the rows were read. Not for rows in lists by type. */
export function collectionValue(held: unknown, field: Collection, rows: unknown): unknown {
  if (field.rowsKey !== undefined) return { ...plainObjectOf(held), [field.rowsKey]: rows };
  const wrapper = wrapperOf(held, field);
  return wrapper ? { ...wrapper, [field.wrapperKey!]: rows } : rows;
}

/** The types whose lists hold the rows, in the order of the run. Null for a collection with one list of rows. */
export function heldTypeLists(held: unknown, field: Collection): string[] | null {
  const map = plainObjectOf(held);
  const types = Object.keys(field.typeLists ?? {});
  const holdsOne = types.some((type) => objectOf(ownValue(map, type)));
  return holdsOne && !wrapperOf(held, field) ? types : null;
}
