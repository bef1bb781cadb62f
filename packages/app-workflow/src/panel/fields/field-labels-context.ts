import type { NodeField } from '@velmora/core/workflow/node-form/node-type';
import { createContext, useContext, useMemo } from 'react';

type FieldLabels = Readonly<Record<string, string>>;

/** The labels of the surrounding fields by their keys, so that a message can name another field. */
export const FieldLabelsContext = createContext<FieldLabels>({});

/** Returns the labels of these fields, added to those of the outer ones. Provide them to the content. */
export function useFieldLabelsIn(fields: readonly NodeField[]): FieldLabels {
  const outer = useContext(FieldLabelsContext);
  return useMemo(
    () => ({ ...outer, ...Object.fromEntries(fields.map(({ key, label }) => [key, label])) }),
    [outer, fields],
  );
}
