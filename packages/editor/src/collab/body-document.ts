import { base64ToBytes } from '@velmora/core/text/base64';
import { REMOTE } from '@velmora/core/document/update-origin';
import * as Y from 'yjs';
import { noteUpdate } from './copied-lines/unread-items';

/** The name of the Yjs fragment with the body. The code on the site that writes bodies uses the same name. */
export const BODY_FRAGMENT = 'default';

export const bodyIsEmpty = (doc: Y.Doc) => doc.getXmlFragment(BODY_FRAGMENT).length === 0;

/**
 * Returns how often other windows have written the first block of this body, because it was still empty for them. If
 * that is more than once, they have started it with different content, and the body now contains the content of all of
 * them. Blocks that were deleted since count too.
 */
export function countBeginnings(doc: Y.Doc): number {
  let count = 0;
  for (let block = doc.getXmlFragment(BODY_FRAGMENT)._start; block; block = block.right)
    if (!block.origin && !block.rightOrigin && block.id.client !== doc.clientID) count++;
  return count;
}

/** Whether the document has stored an update without applying it, because it depends on one that has not arrived. */
export const hasGap = ({ store }: Y.Doc) => store.pendingStructs !== null || store.pendingDs !== null;

/** Applies a base64 update from another window. An unreadable one is skipped, and false is returned. */
export const applyRemoteUpdate = (doc: Y.Doc, payload: unknown) => applyUpdate(doc, payload, REMOTE);

/** Applies a history in one transaction, so that the editor is only drawn once, however long the history is. */
export function applyLog(doc: Y.Doc, payloads: readonly string[]): void {
  Y.transact(doc, () => payloads.forEach((payload) => applyRemoteUpdate(doc, payload)), REMOTE, false);
}

export function applyUpdate(doc: Y.Doc, payload: unknown, origin: string): boolean {
  try {
    if (typeof payload !== 'string') throw new TypeError('The update is no text.');
    const update = base64ToBytes(payload);
    // The update is first read completely, because Yjs would apply the valid half of an incomplete one.
    const decoded = Y.decodeUpdate(update);
    Y.transact(
      doc,
      (transaction) => {
        noteUpdate(transaction, decoded);
        Y.applyUpdate(doc, update, origin);
      },
      origin,
      false,
    );
    return true;
  } catch (error) {
    console.warn('[collab] an update could not be read and was ignored', error);
    return false;
  }
}
