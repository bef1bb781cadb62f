import * as v from 'valibot';
import { idAsText, rowsOf } from '../http/endpoint';

const flag = v.nullish(v.boolean(), false);

const fieldShape = v.object({
  key: v.string(),
  label: v.string(),
  /** "select" or "number". Any other value means a line of text. */
  kind: v.nullish(v.string(), 'text'),
  /** The typed text is hidden. The site passes it on to another service. */
  secret: flag,
  options: v.nullish(rowsOf(v.object({ value: idAsText, label: v.string() })), []),
  /** Whether the field may stay empty. */
  optional: flag,
});

export const credentialKindShape = v.object({
  value: v.string(),
  label: v.string(),
  note: v.nullish(v.string(), ''),
  /** A broken field makes the whole read fail. If it were left out, an incomplete credential could be saved. */
  fields: v.nullish(v.array(fieldShape), []),
});

/** One field of a kind. */
export type CredentialKindField = v.InferOutput<typeof fieldShape>;
export type CredentialKind = v.InferOutput<typeof credentialKindShape>;
