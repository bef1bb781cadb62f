import { REMOTE } from '@velmora/core/document/update-origin';
import type { Schema } from '@tiptap/pm/model';
import { prosemirrorToYXmlFragment, ySyncPluginKey } from '@tiptap/y-tiptap';
import type { BodyDoc, BodyNode } from '@velmora/core/document/body-doc';
import * as Y from 'yjs';
import { fittedBlocks } from '../content-editor/build/fitted-blocks';
import { BODY_FRAGMENT } from './body-document';
import { noteRewrite } from './rewrites';

/** Not the editor's own origin, so no undo takes a seed away. Not the remote one, so the sync sends it. */
const SEED = 'seed';

/**
 * Fills an empty body from its Cached Copy. The seed is built under a client id that comes from the copy itself,
 * so two windows that seed at the same moment make the very same update, and the body does not stand twice.
 */
export function seedBody(doc: Y.Doc, schema: Schema, body: BodyDoc, writtenAt?: string | null): void {
  const { client, update } = seedOf(schema, body);
  Y.applyUpdate(doc, update, SEED);
  noteRewrite(doc, writtenAt, client);
}

/** Fills an empty body in this window alone. Under the remote origin, nothing of it is sent. */
export function showBody(doc: Y.Doc, schema: Schema, body: BodyDoc): void {
  Y.applyUpdate(doc, seedOf(schema, body).update, REMOTE);
}

export interface LandingOptions {
  /** Blocks that stay, behind the landed body. */
  typed: readonly BodyNode[];
  undoable: boolean;
  /** When the body was written, if the site tells. */
  writtenAt?: string | null;
}

/**
 * Replaces everything with a body that was written outside the editor. Like a seed it is the same update in every
 * window: two of them may land one body, when the first could not send it before its claim lapsed.
 */
export function landOutsideBody(
  doc: Y.Doc,
  schema: Schema,
  body: BodyDoc,
  { typed, undoable, writtenAt }: LandingOptions,
): void {
  const fragment = doc.getXmlFragment(BODY_FRAGMENT);
  const typedBlocks = new Y.Doc().getXmlFragment(BODY_FRAGMENT);
  prosemirrorToYXmlFragment(schema.topNodeType.create(null, fittedBlocks(typed, schema)), typedBlocks);

  const { client, update } = seedOf(schema, body, doc);
  Y.transact(
    doc,
    () => {
      fragment.delete(0, fragment.length);
      Y.applyUpdate(doc, update);
    },
    undoable ? ySyncPluginKey : SEED,
  );
  noteRewrite(doc, writtenAt, client);
  const blocks = typedBlocks.toArray().filter((block) => block instanceof Y.XmlElement);
  if (blocks.length > 0) Y.transact(doc, () => fragment.push(blocks.map((block) => block.clone())), SEED);
}

interface Seed {
  client: number;
  update: Uint8Array;
}

/**
 * `doc` is the document that the update is for. Yjs ignores an update from a client id that the document knows already,
 * so the id is then changed.
 */
export function seedOf(schema: Schema, body: BodyDoc, doc?: Y.Doc): Seed {
  const content = schema.topNodeType.create(null, fittedBlocks(body, schema));
  const seed = new Y.Doc();
  let text = JSON.stringify(content);
  while (doc?.store.clients.has(hashOf(text))) text += ' ';
  seed.clientID = hashOf(text);
  prosemirrorToYXmlFragment(content, seed.getXmlFragment(BODY_FRAGMENT));
  const update = Y.encodeStateAsUpdate(seed);
  seed.destroy();
  return { client: seed.clientID, update };
}

/** FNV-1a, 32 bits: the size of a Yjs client id. */
function hashOf(text: string): number {
  let hash = 0x811c9dc5;
  for (let at = 0; at < text.length; at++) hash = Math.imul(hash ^ text.charCodeAt(at), 0x01000193);
  return hash >>> 0;
}
