import { REMOTE } from '@velmora/core/document/update-origin';
import type { Schema } from '@tiptap/pm/model';
import { prosemirrorToYXmlFragment } from '@tiptap/y-tiptap';
import type { BodyDoc } from '@velmora/core/document/body-doc';
import * as Y from 'yjs';
import { fittedBlocks } from '../content-editor/build/fitted-blocks';
import { BODY_FRAGMENT } from './body-document';

/** Not the editor's own origin, so no undo takes a seed away. Not the remote one, so the sync sends it. */
const SEED = 'seed';

/**
 * Fills an empty body from its Cached Copy. The seed is built under a client id that comes from the copy itself,
 * so two windows that seed at the same moment make the very same update, and the body does not stand twice.
 */
export function seedBody(doc: Y.Doc, schema: Schema, body: BodyDoc): void {
  Y.applyUpdate(doc, seedUpdateOf(schema, body), SEED);
}

/** Fills an empty body for this window's eyes alone: under the remote origin it is never sent. */
export function showBody(doc: Y.Doc, schema: Schema, body: BodyDoc): void {
  Y.applyUpdate(doc, seedUpdateOf(schema, body), REMOTE);
}

export function seedUpdateOf(schema: Schema, body: BodyDoc): Uint8Array {
  const content = schema.topNodeType.create(null, fittedBlocks(body, schema));
  const seed = new Y.Doc();
  seed.clientID = hashOf(JSON.stringify(content));
  prosemirrorToYXmlFragment(content, seed.getXmlFragment(BODY_FRAGMENT));
  const update = Y.encodeStateAsUpdate(seed);
  seed.destroy();
  return update;
}

/** FNV-1a, 32 bits: the size of a Yjs client id. */
function hashOf(text: string): number {
  let hash = 0x811c9dc5;
  for (let at = 0; at < text.length; at++) hash = Math.imul(hash ^ text.charCodeAt(at), 0x01000193);
  return hash >>> 0;
}
