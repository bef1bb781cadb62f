import { REMOTE } from '@velmora/core/document/update-origin';
import type { Schema } from '@tiptap/pm/model';
import { prosemirrorToYXmlFragment, ySyncPluginKey } from '@tiptap/y-tiptap';
import type { BodyDoc, BodyNode } from '@velmora/core/document/body-doc';
import * as Y from 'yjs';
import { fittedBlocks } from '../content-editor/build/fitted-blocks';
import { BODY_FRAGMENT } from './body-document';
import { noteRewrite } from './rewrites';

/**
 * The origin of the first content. It differs from the editor's own origin, so that this content cannot be undone, and
 * from that of remote changes, so that it is sent.
 */
const SEED = 'seed';

/**
 * Fills an empty body from its Cached Copy. The client id for this update is calculated from the copy. So if two
 * windows do this at the same time, they create exactly the same update, and the body is not duplicated.
 */
export function seedBody(doc: Y.Doc, schema: Schema, body: BodyDoc, rewrittenAt?: string): void {
  const { client, hash, update } = seedOf(schema, body);
  Y.applyUpdate(doc, update, SEED);
  if (rewrittenAt) noteRewrite(doc, { readAt: rewrittenAt, hash }, client);
}

/** Fills an empty body only in this window. Because of the origin of remote changes, nothing is sent. */
export function showBody(doc: Y.Doc, schema: Schema, body: BodyDoc): void {
  Y.applyUpdate(doc, seedOf(schema, body).update, REMOTE);
}

export interface OutsideBodyOptions {
  /** Blocks that the person has already typed. They are kept, after the new body. */
  typed: readonly BodyNode[];
  undoable: boolean;
  /** When the body was read from the site, in ISO form. */
  readAt: string;
}

/**
 * Replaces everything with a body that was written outside the editor. Like the first content of a body, this is the
 * same update in every window. The site lets only one window do this, for a limited time. Two windows may still do it,
 * if the first one could not send its update in that time.
 */
export function replaceWithOutsideBody(
  doc: Y.Doc,
  schema: Schema,
  body: BodyDoc,
  { typed, undoable, readAt }: OutsideBodyOptions,
): void {
  const fragment = doc.getXmlFragment(BODY_FRAGMENT);
  const typedBlocks = new Y.Doc().getXmlFragment(BODY_FRAGMENT);
  prosemirrorToYXmlFragment(schema.topNodeType.create(null, fittedBlocks(typed, schema)), typedBlocks);

  const { client, hash, update } = seedOf(schema, body, doc);
  Y.transact(
    doc,
    () => {
      fragment.delete(0, fragment.length);
      Y.applyUpdate(doc, update);
    },
    undoable ? ySyncPluginKey : SEED,
  );
  noteRewrite(doc, { readAt, hash }, client);
  const blocks = typedBlocks.toArray().filter((block) => block instanceof Y.XmlElement);
  if (blocks.length > 0) Y.transact(doc, () => fragment.push(blocks.map((block) => block.clone())), SEED);
}

interface Seed {
  client: number;
  /** The same for each document, unlike `client`. */
  hash: number;
  update: Uint8Array;
}

/**
 * `doc` is the document for which the update is made. Yjs ignores an update from a client id that the document
 * already knows, so in that case another id is used.
 */
export function seedOf(schema: Schema, body: BodyDoc, doc?: Y.Doc): Seed {
  const content = schema.topNodeType.create(null, fittedBlocks(body, schema));
  const seed = new Y.Doc();
  let text = JSON.stringify(content);
  const hash = hashOf(text);
  while (doc?.store.clients.has(hashOf(text))) text += ' ';
  seed.clientID = hashOf(text);
  prosemirrorToYXmlFragment(content, seed.getXmlFragment(BODY_FRAGMENT));
  const update = Y.encodeStateAsUpdate(seed);
  seed.destroy();
  return { client: seed.clientID, hash, update };
}

/** FNV-1a with 32 bits, which is the size of a Yjs client id. */
function hashOf(text: string): number {
  let hash = 0x811c9dc5;
  for (let at = 0; at < text.length; at++) hash = Math.imul(hash ^ text.charCodeAt(at), 0x01000193);
  return hash >>> 0;
}
