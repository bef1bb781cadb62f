import * as v from 'valibot';
import { idAsText, rowsOf } from '../http/endpoint';

const flag = v.nullish(v.boolean(), false);

const fieldShape = v.object({
  key: v.string(),
  label: v.string(),
  /** "select", "number", or any other word for a line of text. */
  kind: v.nullish(v.string(), 'text'),
  /** What is typed is hidden, and is sent on to another service. */
  secret: flag,
  options: v.nullish(rowsOf(v.object({ value: idAsText, label: v.string() })), []),
  /** The credential can be saved without it. */
  optional: flag,
});

export const credentialKindShape = v.object({
  value: v.string(),
  label: v.string(),
  note: v.nullish(v.string(), ''),
  /** A wrong box fails the read: without it, half of the contents would be saved as the whole. */
  fields: v.nullish(v.array(fieldShape), []),
});

/** One box of a kind. */
export type CredentialKindField = v.InferOutput<typeof fieldShape>;
export type CredentialKind = v.InferOutput<typeof credentialKindShape>;
