import { nodeTypeShape } from '@velmora/core/workflow/node-form/node-type-shape';
import type { NodeField, NodeType } from '@velmora/core/workflow/node-form/node-type';
import * as v from 'valibot';

type Declared = Partial<Omit<NodeField, 'fields'>> & { key: string; fields?: readonly Declared[] };

/** A node type with these fields, read as the program reads what the site declares. */
export const nodeTypeWith = (fields: readonly Declared[], name = 'test'): NodeType =>
  v.parse(nodeTypeShape, { name, label: name, fields: fields.map(withKind) });

/** One declared field. Without a kind it is a text. */
export const nodeField = (field: Declared): NodeField => nodeTypeWith([field]).fields[0]!;

const withKind = ({ fields, ...field }: Declared): object => ({
  kind: 'text',
  ...field,
  ...(fields && { fields: fields.map(withKind) }),
});
