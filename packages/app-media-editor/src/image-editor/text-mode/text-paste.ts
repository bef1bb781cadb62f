import { Fragment, type Node, Slice } from '@tiptap/pm/model';
import type { EditorProps } from '@tiptap/pm/view';
import { withLineFeeds } from '@velmora/core/text/line-breaks';
import { MOST_TEXT } from '@velmora/core/media-editor/image-editor/stored-layer';
import { textAlignOf } from '@velmora/core/media-editor/image-editor/text-runs';
import { stylesOfNewWords } from './new-words';
import { TEXT_STYLE, textStyleOf } from './text-document';

/** Parsing more HTML than this would block the window. Only the plain text is pasted then. */
const MOST_PASTED_HTML = 2_000_000;

/**
 * Handles text from other programs. ProseMirror parses its HTML in a document in which nothing is executed or loaded.
 */
export const PASTE_PROPS = {
  handleDOMEvents: {
    paste(view, event) {
      const { clipboardData } = event;
      if (!clipboardData || clipboardData.getData('text/html').length <= MOST_PASTED_HTML) return false;
      event.preventDefault();
      return view.pasteText(clipboardData.getData('text/plain'), event);
    },
  },

  /** Keeps all lines, even empty ones. */
  clipboardTextParser(text, $at) {
    const { schema } = $at.doc.type;
    // A longer text is refused anyway, so the rest need not be parsed.
    const lines = withLineFeeds(text.slice(0, MOST_TEXT + 1))
      .split('\n')
      .map((line): Node => {
        const words = line.replaceAll('\t', ' ');
        return schema.nodes.paragraph!.create(
          $at.parent.attrs,
          words ? schema.text(words, $at.marks()) : null,
        );
      });
    return new Slice(Fragment.from(lines), 1, 1);
  },

  /**
   * Adds a space between the text of neighbouring table cells. Removes the white space between rows, which could become
   * an empty line. Keeps the empty lines of a mail, which would be removed.
   */
  transformPastedHTML: (html) =>
    html
      .replace(/<\/t[dh]\s*>/gi, ' $&')
      .replace(/(<\/tr\s*>)\s+/gi, '$1')
      .replace(/<div[^<>]*>\s*<br[^<>]*>\s*<\/div\s*>/gi, '<p></p>'),

  /** Text without a size, colour or font takes those of the surrounding text, and lines take its alignment. */
  transformPasted({ content, openStart, openEnd }, { state }) {
    const { schema } = state;
    const around = stylesOfNewWords(state);
    const alignAround = textAlignOf(state.selection.$from.parent.attrs.textAlign);
    const styled = (fragment: Fragment): Fragment =>
      Fragment.from(
        fragment.content.map((node) => {
          if (node.isTextblock) {
            const textAlign = textAlignOf(node.attrs.textAlign) ?? alignAround;
            return node.type.create({ textAlign }, styled(node.content));
          }
          if (!node.isText) return node;
          const own = Object.entries(textStyleOf(node.marks)).filter(([, value]) => value !== null);
          const style = { ...textStyleOf(around), ...Object.fromEntries(own) };
          return node.mark(schema.marks[TEXT_STYLE]!.create(style).addToSet(node.marks));
        }),
      );
    return new Slice(styled(content), openStart, openEnd);
  },
} satisfies EditorProps;
