import type { Schema } from '@tiptap/pm/model';
import { yXmlFragmentToProseMirrorRootNode } from '@tiptap/y-tiptap';
import type { BodyDoc } from '@velmora/core/document/body-doc';
import * as Y from 'yjs';
import { applyLog, BODY_FRAGMENT } from './body-document';
import { hasUndrawablePart } from './undrawable-body';

/** Returns the body that results from all updates of a history. Null if no editor could draw it. */
export function bodyOfLog(payloads: readonly string[], schema: Schema): BodyDoc | null {
  const doc = new Y.Doc();
  applyLog(doc, payloads);
  const fragment = doc.getXmlFragment(BODY_FRAGMENT);
  const body = hasUndrawablePart(fragment)
    ? null
    : yXmlFragmentToProseMirrorRootNode(fragment, schema).toJSON();
  doc.destroy();
  return body as BodyDoc | null;
}
