import { base64ToBytes } from '@velmora/core/text/base64';
import { REMOTE } from '@velmora/core/document/update-origin';
import * as Y from 'yjs';
import { noteDeletedByHand } from './copied-lines/unread-items';

/** The site's own writer uses the same name, so both read and write one fragment. */
export const BODY_FRAGMENT = 'default';

export const bodyIsEmpty = (doc: Y.Doc) => doc.getXmlFragment(BODY_FRAGMENT).length === 0;

/**
 * How often the body was begun, counted by the blocks that were written while it was empty. More than one means that
 * windows began it with different content, and it now holds both. Deleted blocks count too.
 */
export function countBeginnings(doc: Y.Doc): number {
  let count = 0;
  for (let block = doc.getXmlFragment(BODY_FRAGMENT)._start; block; block = block.right)
    if (!block.origin && !block.rightOrigin && block.id.client !== doc.clientID) count++;
  return count;
}

/** Whether the document has set an update aside, because it builds on one that has not arrived. */
export const hasGap = ({ store }: Y.Doc) => store.pendingStructs !== null || store.pendingDs !== null;

/** Applies a base64 update from elsewhere. One that cannot be read is passed over, and false is returned. */
export const applyRemoteUpdate = (doc: Y.Doc, payload: unknown) => applyUpdate(doc, payload, REMOTE);

/** In one transaction the editor draws once, however long the log is. */
export function applyLog(doc: Y.Doc, payloads: readonly string[]): void {
  Y.transact(doc, () => payloads.forEach((payload) => applyRemoteUpdate(doc, payload)), REMOTE, false);
}

export function applyUpdate(doc: Y.Doc, payload: unknown, origin: string): boolean {
  try {
    if (typeof payload !== 'string') throw new TypeError('The update is no text.');
    const update = base64ToBytes(payload);
    // Read whole first: Yjs would apply the sound half of an update that is cut off.
    const { ds } = Y.decodeUpdate(update);
    Y.transact(
      doc,
      (transaction) => {
        noteDeletedByHand(transaction, ds);
        Y.applyUpdate(doc, update, origin);
      },
      origin,
      false,
    );
    return true;
  } catch (error) {
    console.warn('[collab] an update could not be read and was passed over', error);
    return false;
  }
}
