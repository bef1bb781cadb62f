import * as v from 'valibot';
import { endpoint, idAsText, rowsOf } from '../http/endpoint';

const usableCredentialShape = v.object({
  id: idAsText,
  name: v.string(),
  kind: v.string(),
  /** The project to which it belongs. Null for the person's own (私人). */
  place: v.nullish(v.object({ name: v.string() }), null),
});
/** A credential that can be used for paying instead of points. */
export type UsableCredential = v.InferOutput<typeof usableCredentialShape>;

export const usableCredentialsEndpoint = endpoint({
  method: 'GET',
  path: '/media-editor/api/credentials',
  answer: v.object({ data: rowsOf(usableCredentialShape) }),
});
