import type { Editor } from '@tiptap/core';
import { Fragment, Slice, type Node } from '@tiptap/pm/model';
import type { EditorState, Selection } from '@tiptap/pm/state';
import type { EditorProps, EditorView } from '@tiptap/pm/view';
import { withLineFeeds } from '@velmora/core/text/line-breaks';
import { joinTableCellLineBreaks } from '@velmora/core/markdown/join-table-cell-line-breaks';
import { readMarkdown } from '../../markdown/read-markdown';
import { fittedHtml } from '../../paste-media/fitted-html';
import type { MediaUpload } from '../media/media-upload';
import { sliceToPlainText } from './clipboard-text';
import { copySerializer } from './copy-serializer';
import { shouldPasteAsMarkdown } from './markdown-paste';
import { pasteInCell } from './paste-in-cell';
import { pasteItems } from './paste-items';
import { linesOf, textOfOneCell } from './pasted-cells';

export interface ClipboardOptions {
  editor(): Editor | null;
  media: Pick<MediaUpload, 'insertFiles' | 'copyMediaOfPaste'>;
  /** The site's origin. */
  origin: string;
}

/** Creates the rules for copying and pasting in one editor. */
export function createClipboardProps({ editor, media, origin }: ClipboardOptions) {
  return {
    transformPastedHTML: (html) => fittedHtml(html, origin),
    transformPastedText: withLineFeeds,
    transformPasted: (slice, { dragging, state }) => (dragging ? slice : textInLine(slice, state.selection)),
    clipboardSerializer: copySerializer(origin),
    clipboardTextSerializer: (slice, view) => sliceToPlainText(slice, view.state.selection.$from),

    handlePaste(view, { clipboardData }, parsed) {
      if (!clipboardData) return false;
      const text = withLineFeeds(clipboardData.getData('text/plain'));
      if (view.state.selection.$from.parent.type.spec.code) {
        if (text) view.dispatch(view.state.tr.insertText(text).scrollIntoView());
        return true;
      }

      const html = clipboardData.getData('text/html');
      const files = [...clipboardData.files];
      // Some systems add the names or paths of copied files as text.
      const isName = (line: string) => files.some(({ name }) => `/${line}`.endsWith(`/${name}`));
      if (!html && (!text || text.split('\n').every(isName)) && media.insertFiles(files)) return true;
      media.copyMediaOfPaste({ files, types: [...clipboardData.types] }, parsed);

      const source =
        codeSlice(view.state, clipboardData) ??
        (shouldPasteAsMarkdown(html, text) ? markdownSlice(editor(), text) : null);
      const slice = textOfOneCell(source ?? parsed);
      if (pasteInCell(view, slice) || pasteItems(view, slice)) return true;
      if (slice === parsed) return false;
      paste(view, slice, source === null);
      return true;
    },
  } satisfies EditorProps;
}

/**
 * Text from one line is pasted into another one without its block. At the start of a line, ProseMirror would otherwise
 * change that line too, for example to a heading. An empty line still takes the type. Several lines of code stay a block.
 */
function textInLine({ content, openStart, openEnd }: Slice, { $from, $to }: Selection): Slice {
  const isCode = (block: Node | null) => block?.type.spec.code === true && block.textContent.includes('\n');
  const slice = new Slice(
    content,
    isCode(content.firstChild) ? 0 : openStart,
    isCode(content.lastChild) ? 0 : openEnd,
  );
  const hasOtherText = $from.parentOffset > 0 || $to.parentOffset < $to.parent.content.size;
  const line = linesOf(slice).firstChild;
  const isOneLine = line !== null && line.childCount > 0 && slice.size === line.content.size;
  return isOneLine && $from.parent.isTextblock && hasOtherText ? new Slice(line.content, 0, 0) : slice;
}

/**
 * Returns null unless the text was copied from a code editor that names its language. As Markdown, such code would lose its
 * tags, backticks and indentation.
 */
function codeSlice({ schema, selection }: EditorState, clipboardData: DataTransfer): Slice | null {
  const language = /"mode":"([^"]+)"/.exec(clipboardData.getData('vscode-editor-data'))?.[1];
  const text = withLineFeeds(clipboardData.getData('text/plain')).replace(/\n$/, '');
  if (!text || !language || language === 'markdown' || language === 'plaintext') return null;
  const block = Fragment.from(schema.nodes.codeBlock!.create({ language }, schema.text(text)));
  return textInLine(new Slice(block, 1, 1), selection);
}

function markdownSlice(editor: Editor | null, text: string): Slice | null {
  if (!editor) return Slice.empty;
  try {
    const content = readMarkdown(joinTableCellLineBreaks(text), editor.schema);
    // A paragraph at either end is left open, so that its text is joined to the line into which it is pasted.
    const openAt = (block: Node | null) => (block?.type.name === 'paragraph' ? 1 : 0);
    return new Slice(content, openAt(content.firstChild), openAt(content.lastChild));
  } catch (error) {
    // The parser is recursive, so thousands of nested quotes exceed its stack.
    console.warn('[editor] the text could not be read as Markdown:', error);
    return null;
  }
}

/** In Markdown, links and formats have been read already. For other text, Tiptap's paste rules look for them. */
function paste({ state, dispatch }: EditorView, slice: Slice, hasRules: boolean): void {
  if (slice.content.size === 0) return;
  const tr = state.tr.replaceSelection(slice).scrollIntoView().setMeta('paste', true);
  dispatch(hasRules ? tr.setMeta('uiEvent', 'paste') : tr);
}
