import type { NodeField } from './node-type';

export interface FormRun {
  /** The title of the section. Empty for fields without one. */
  section: string;
  fields: readonly NodeField[];
}

/** Divides the fields into groups of adjacent ones with the same section. */
export function formRuns(fields: readonly NodeField[]): FormRun[] {
  const runs: (FormRun & { fields: NodeField[] })[] = [];
  for (const field of fields) {
    const { section = '' } = field;
    const last = runs.at(-1);
    if (last?.section === section) last.fields.push(field);
    else runs.push({ section, fields: [field] });
  }
  return runs;
}
