import { failureOf } from '../http/request-failures';
import type { ViewKeys, ViewRef } from './view-ref';

/**
 * Sends a request that names the view in which its row is open. A colleague may have deleted that view, or taken it
 * from the reader, while the row still stands in its table. So a request that finds nothing is sent once more without a
 * view. Every request with view keys goes through here.
 */
export async function throughView<Answer>(
  view: ViewRef | null,
  send: (keys: ViewKeys) => Promise<Answer>,
  mayBeItsView: (error: unknown) => boolean = isNotFound,
): Promise<Answer> {
  if (!view) return send({});
  try {
    return await send({ view_kind: view.kind, view_id: view.id });
  } catch (error) {
    if (!mayBeItsView(error)) throw error;
    return send({});
  }
}

const isNotFound = (error: unknown) => failureOf(error)?.status === 404;
