import type { NodeField } from './node-type';

export interface FormRun {
  /** The title of the card around the fields. Empty for fields without a card. */
  section: string;
  fields: readonly NodeField[];
}

/** Cuts the fields, in their order, wherever another section begins. */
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
