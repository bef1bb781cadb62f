import type { Editor } from '@tiptap/core';
import type { Schema } from '@tiptap/pm/model';
import { Selection } from '@tiptap/pm/state';
import { isJsonNode } from '@velmora/core/document/body-doc';
import type { TransferFormat } from '@velmora/core/document/transfer/transfer-format';
import { defaultBodyDoc } from '../collab/editor-body';
import { readMarkdown } from '../markdown/read-markdown';
import { fittedBlocks } from './build/fitted-blocks';

/** A text, a node or a list of nodes. A number, a boolean and null are no content. */
export const isContent = (value: unknown) => value !== null && ['string', 'object'].includes(typeof value);

/**
 * Adds blocks after the last one, as one edit of the person's. Throws, and changes nothing, when the body cannot
 * take the content. It does not insert at a caret, which would stand inside a last table, list or code block.
 */
export function insertAtEndOf(editor: Editor | null, content: unknown, format: TransferFormat): void {
  if (!editor) return;
  if (!isContent(content)) throw new TypeError('The import is neither a text nor nodes.');
  if (content === '') return;
  const { schema, state, view } = editor;
  const blocks =
    typeof content === 'string' && format === 'markdown'
      ? readMarkdown(content, schema)
      : fittedBlocks(
          typeof content === 'string' ? defaultBodyDoc(content) : checked(content, schema),
          schema,
        );
  if (blocks.size === 0) return;

  const { lastChild: last, content: body } = state.doc;
  const emptyLine = last?.type.name === 'paragraph' && last.childCount === 0 ? last.nodeSize : 0;
  const transaction = state.tr.replaceWith(body.size - emptyLine, body.size, blocks);
  view.dispatch(transaction.setSelection(Selection.atEnd(transaction.doc)).scrollIntoView());
}

/** Fitting drops what the schema does not know, and half an import would look like a whole one. */
function checked(json: unknown, schema: Schema): unknown {
  const nodes = isJsonNode(json) && json.type === 'doc' ? (json.content ?? []) : [json].flat();
  for (const node of nodes) schema.nodeFromJSON(node).check();
  return json;
}
