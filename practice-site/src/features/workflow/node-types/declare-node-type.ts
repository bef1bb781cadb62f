import type { FieldKind } from '@velmora/core/workflow/node-form/field-kinds';
import type { FieldChoice, NodeField, NodeType } from '@velmora/core/workflow/node-form/node-type';

export const nodeType = (
  own: Pick<NodeType, 'name' | 'label' | 'group' | 'icon'> & Partial<NodeType>,
): NodeType => ({
  description: '',
  typeVersion: 1,
  fields: [],
  runnable: true,
  listed: true,
  inputs: 1,
  inputNames: [],
  dynamicInputs: false,
  outputs: [{}],
  outputNames: [],
  neverRetries: false,
  ...own,
});

export const field = (
  kind: FieldKind,
  key: string,
  label: string,
  own: Partial<NodeField> = {},
): NodeField => ({
  kind,
  key,
  label,
  description: '',
  default: null,
  required: false,
  allowsExpression: false,
  ...own,
});

/** Returns the choices of a field from a record with the label of each value. */
export const choices = (labels: Readonly<Record<string, string>>): FieldChoice[] =>
  Object.entries(labels).map(([value, label]) => ({ value, label }));

/** A field with choices, of which one is always picked: the first, if there is no other `default`. */
export function choice(
  key: string,
  label: string,
  labels: Readonly<Record<string, string>>,
  own: Partial<NodeField> = {},
): NodeField {
  const options = choices(labels);
  return field('select', key, label, {
    default: options[0]!.value,
    blankReadsDefault: true,
    options,
    ...own,
  });
}

/** Added to a field whose value may be an Expression. */
export const TAKES_EXPRESSIONS = { allowsExpression: true } as const;
