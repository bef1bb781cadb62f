import { holdsSameData } from './holds-same-data';

/** Whether a record has all of these values. A missing field counts as null, and undefined values are ignored. */
export const holdsValues = (record: object, values: object): boolean =>
  Object.entries(values).every(
    ([key, value]) =>
      value === undefined || holdsSameData((record as Record<string, unknown>)[key] ?? null, value),
  );
