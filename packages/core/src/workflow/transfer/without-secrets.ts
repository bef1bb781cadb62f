import { isPlainRecord } from '../../value/is-plain-record';
import { holdsSameData } from '../../value/holds-same-data';
import { isRecord } from '../../value/is-record';
import { holdsBraces } from '../node-form/expression/expression-value';
import { credentialKeysOf } from '../node-form/field-values';
import type { NodeField, NodeType } from '../node-form/node-type';
import { drawsExpression } from '../node-form/preview-of';

type Values = Readonly<Record<string, unknown>>;

/**
 * Removes typed passwords from a node's parameters. An expression is kept if it has braces: without them, its text is the
 * password itself.
 */
export function withoutSecrets<Held>(parameters: Held, fields: readonly NodeField[]): Held {
  // In graphs of other programs a field may have another key, or be within an object or the options of the node.
  const secrets = new Map(
    withInnerFields(fields)
      .filter(({ kind }) => kind === 'password')
      .flatMap((field) => namesOf(field).map((name) => [name, field] as const)),
  );
  if (secrets.size === 0) return parameters;

  const cleaned = (held: unknown, around: readonly NodeField[]): unknown => {
    if (Array.isArray(held)) return held.map((each) => cleaned(each, around));
    if (!isPlainRecord(held)) return held;
    const kept = Object.entries(held).flatMap(([key, value]): [string, unknown][] => {
      const field = around.find((each) => each.key === key && each.kind !== 'password');
      if (field) return [[key, field.fields ? cleaned(value, field.fields) : value]];
      const secret = secrets.get(key);
      if (!secret || value === null || isRecord(value)) return [[key, cleaned(value, around)]];
      return drawsExpression(secret, value) && holdsBraces(value) ? [[key, value]] : [];
    });
    return Object.fromEntries(kept);
  };
  return cleaned(parameters, fields) as Held;
}

/** Whether a node has a typed password. */
export const holdsSecret = (parameters: Values, fields: readonly NodeField[]): boolean =>
  !holdsSameData(withoutSecrets(parameters, fields), parameters);

/**
 * Puts back into the parameters of an imported node what an export leaves out: the passwords and credentials that
 * `held` has, the parameters of the same node in the open workflow. A value of the file is never replaced.
 */
function withHeldSecrets(parameters: Values, held: Values, type: NodeType): Values {
  const exported = { ...withoutSecrets(held, type.fields) };
  for (const key of credentialKeysOf(type)) delete exported[key];

  const putBack = (given: unknown, own: unknown, left: unknown): unknown => {
    if (!isPlainRecord(given) || !isPlainRecord(own) || !isPlainRecord(left))
      return holdsSameData(given, left) ? own : given;
    const missing = Object.entries(own).filter(
      ([key]) => !Object.hasOwn(left, key) && !Object.hasOwn(given, key),
    );
    const kept = Object.entries(given).map(([key, value]) => [
      key,
      Object.hasOwn(left, key) ? putBack(value, own[key], left[key]) : value,
    ]);
    return Object.fromEntries([...kept, ...missing]);
  };
  return putBack(parameters, held, exported) as Values;
}

/**
 * The parameters of an imported node with the passwords that it may keep. Without its password, everybody could call a
 * trigger. Another node might send its password somewhere else than before, so it only gets it back if nothing else has
 * changed.
 */
export function withOwnSecrets(parameters: Values, held: Values, type: NodeType): Values {
  const full = withHeldSecrets(parameters, held, type);
  return type.group === 'trigger' || holdsSameData(full, held) ? full : parameters;
}

const withInnerFields = (fields: readonly NodeField[]): NodeField[] =>
  fields.flatMap((field) => [field, ...withInnerFields(field.fields ?? [])]);

/** All keys under which the workflow may read the field. */
const namesOf = ({ key, n8nKeys = [], inWrapper, optionsKey }: NodeField): string[] =>
  [key, ...n8nKeys, inWrapper?.key, optionsKey?.split('.').at(-1)].filter((name) => name !== undefined);
