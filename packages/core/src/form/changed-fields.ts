import { holdsSameData } from '../value/holds-same-data';

/** The fields that hold something else than `before`. A save that sends them alone undoes no other window's work. */
export function changedFields<Fields extends object>(now: Fields, before: Fields): Partial<Fields> {
  const changed = Object.entries(now).filter(
    ([field, value]) => !holdsSameData(value, before[field as keyof Fields]),
  );
  return Object.fromEntries(changed) as Partial<Fields>;
}
