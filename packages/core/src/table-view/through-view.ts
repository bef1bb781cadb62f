import { failureOf } from '../http/request-failures';
import type { ViewKeys, ViewRef } from './view-ref';

/**
 * Sends a request that names the view in which a row is open. If the site finds nothing, the request is repeated
 * without the view, because it may have been deleted or closed to the person while the row still exists. Use this for
 * every request with view keys.
 */
export async function throughView<Answer>(
  view: ViewRef | null,
  send: (keys: ViewKeys) => Promise<Answer>,
  mayBeCausedByView: (error: unknown) => boolean = isNotFound,
): Promise<Answer> {
  if (!view) return send({});
  try {
    return await send({ view_kind: view.kind, view_id: view.id });
  } catch (error) {
    if (!mayBeCausedByView(error)) throw error;
    return send({});
  }
}

const isNotFound = (error: unknown) => failureOf(error)?.status === 404;
