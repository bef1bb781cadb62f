import type { NodeField } from '@velmora/core/workflow/node-form/node-type';
import { createContext, useContext, useMemo } from 'react';

type FieldLabels = Readonly<Record<string, string>>;

/** The labels of the fields around a field by their keys, so that a note can name another field. */
export const FieldLabelsContext = createContext<FieldLabels>({});

/** The labels of these fields in front of those from further out. Provide them to what is drawn inside. */
export function useFieldLabelsIn(fields: readonly NodeField[]): FieldLabels {
  const outer = useContext(FieldLabelsContext);
  return useMemo(
    () => ({ ...outer, ...Object.fromEntries(fields.map(({ key, label }) => [key, label])) }),
    [outer, fields],
  );
}
