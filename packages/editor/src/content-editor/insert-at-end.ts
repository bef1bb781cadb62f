import type { Editor } from '@tiptap/core';
import { Fragment, type Schema } from '@tiptap/pm/model';
import { Selection } from '@tiptap/pm/state';
import { isJsonNode } from '@velmora/core/document/body-doc';
import type { TransferFormat } from '@velmora/core/document/transfer/transfer-format';
import { defaultBodyDoc } from '../collab/editor-body';
import { isDeeperThan } from '@velmora/core/json/is-deeper-than';
import { readMarkdown } from '../markdown/read-markdown';
import { isFullOfGaps } from '../nodes/table-gaps';
import { WIDEST_SPAN } from '../paste-media/fitted-html';
import { fittedBlocks } from './build/fitted-blocks';
import { IMPORTS_MEDIA } from './media/outside-media';

/** Whether a value can be inserted: a text, a node or a list of nodes, but not a number, a boolean or null. */
const isContent = (value: unknown) => value !== null && ['string', 'object'].includes(typeof value);

/**
 * Adds blocks after the last one, as one edit by the person. Throws and changes nothing if the body cannot contain
 * them. Does not insert at the caret, because that could be inside a table, a list or a code block at the end.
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
  const transaction = state.tr
    .replaceWith(body.size - emptyLine, body.size, blocks)
    .setMeta(IMPORTS_MEDIA, true);
  view.dispatch(transaction.setSelection(Selection.atEnd(transaction.doc)).scrollIntoView());
}

/** How deep the JSON of an import may be nested. This is enough for thirty levels of lists. */
const DEEPEST = 120;

/**
 * Unknown parts would be removed, and an incomplete import would look like a complete one. So this throws. It also
 * throws for blocks that would freeze every window that opens the body.
 */
function checked(json: unknown, schema: Schema): unknown {
  if (isDeeperThan(DEEPEST, json)) throw new RangeError('The import is nested too deeply.');
  const nodes = isJsonNode(json) && json.type === 'doc' ? (json.content ?? []) : [json].flat();
  for (const node of nodes) {
    const block = schema.nodeFromJSON(node);
    block.check();
    Fragment.from(block).descendants(({ type, attrs, content }) => {
      if (Number(attrs.colspan) > WIDEST_SPAN || isFullOfGaps(type, content))
        throw new RangeError('A table cell of the import is too wide.');
    });
  }
  return json;
}
