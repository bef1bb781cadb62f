import { holdsSameData } from '../value/holds-same-data';

/**
 * The fields that differ from `before`. A save should send only these, so that it does not undo changes from other
 * windows.
 */
export function changedFields<Fields extends object>(now: Fields, before: Fields): Partial<Fields> {
  const changed = Object.entries(now).filter(
    ([field, value]) => !holdsSameData(value, before[field as keyof Fields]),
  );
  return Object.fromEntries(changed) as Partial<Fields>;
}
