import type { Endpoint } from '@velmora/core/http/endpoint';
import * as v from 'valibot';
import { isLeftOut } from './keys-left-out';

/**
 * How much is missing in the responses of what the real site may leave out. With "something", about half of these keys
 * are missing, and always the same ones.
 */
export type LeavesOut = 'nothing' | 'everything' | 'something';

/** The reply without the keys that have no value, and without those that the real site does not always send. */
export function leastReply({ path, answer }: Endpoint, reply: unknown, leavesOut: LeavesOut): unknown {
  if (leavesOut === 'nothing' || typeof answer === 'string') return reply;
  return without(answer as Shape, reply, [], (keys, shape, owner) => {
    const key = keys.at(-1)!;
    if (!isLeftOut(path, keys) && !(isOptional(shape) && isEmpty(owner[key]))) return false;
    return leavesOut === 'everything' || isOdd(JSON.stringify([key, owner.id]));
  });
}

type Fields = Record<string, unknown>;
type Leaves = (keys: string[], shape: Shape, owner: Fields) => boolean;

/** The properties under which a schema of valibot has its inner schemas. */
interface Shape {
  type: string;
  fallback?: unknown;
  entries?: Record<string, Shape>;
  item?: Shape;
  value?: Shape;
  wrapped?: Shape;
  options?: Shape[];
  getter?(value: unknown): Shape;
}

/** Data of any shape has no schema, and stays as it is. */
function without(shape: Shape, value: unknown, keys: string[], leaves: Leaves): unknown {
  const inner = shape.wrapped ?? shape.getter?.(value) ?? optionFor(shape, value);
  if (inner) return without(inner, value, keys, leaves);
  if (Array.isArray(value)) {
    const item =
      shape.item ?? (v.getMetadata(shape as unknown as v.GenericSchema)['row'] as Shape | undefined);
    return item ? value.map((each) => without(item, each, keys, leaves)) : value;
  }
  if (typeof value !== 'object' || value === null) return value;
  const owner = value as Fields;
  const kept = Object.entries(owner).flatMap(([key, each]) => {
    const next = shape.entries?.[key] ?? (shape.type === 'record' ? shape.value : undefined);
    if (!next) return [[key, each]];
    const at = [...keys, shape.entries ? key : '*'];
    return leaves(at, next, owner) ? [] : [[key, without(next, each, at, leaves)]];
  });
  return shape.entries || shape.type === 'record' ? Object.fromEntries(kept) : value;
}

const isOptional = ({ type, fallback }: Shape) =>
  fallback !== undefined || ['optional', 'exact_optional', 'nullish'].includes(type);

const isEmpty = (value: unknown) => value === null || (Array.isArray(value) && value.length === 0);

const optionFor = ({ options }: Shape, value: unknown) =>
  options?.find((each) => typeof each === 'object' && v.is(each as unknown as v.GenericSchema, value));

function isOdd(text: string): boolean {
  let sum = 0;
  for (const letter of text) sum = (sum * 31 + letter.codePointAt(0)!) % 1_000_003;
  return sum % 2 === 1;
}
