import { type AnyExtension, Extension, extensions, Mark, Node } from '@tiptap/core';
import type { Node as Document } from '@tiptap/pm/model';
import { type EditorState, Plugin, TextSelection } from '@tiptap/pm/state';
import { Decoration, DecorationSet } from '@tiptap/pm/view';
import { StarterKit } from '@tiptap/starter-kit';
import { FONT_SIZES, textAlignOf } from '@velmora/core/media-editor/image-editor/text-runs';
import { keepStylesOfNewWords } from './new-words';
import { TEXT_STYLE, type TextStyle } from './text-document';

/** Defines what a text can contain: aligned lines, line breaks, four marks, and a colour, font and size. */
export function textExtensions(): AnyExtension[] {
  return [
    TextKeys,
    StarterKit.configure({
      blockquote: false,
      bulletList: false,
      code: false,
      codeBlock: false,
      dropcursor: false,
      gapcursor: false,
      heading: false,
      horizontalRule: false,
      link: false,
      listItem: false,
      listKeymap: false,
      orderedList: false,
      paragraph: false,
      trailingNode: false,
    }),
    AlignedLine,
    StyledWords,
    SelectAllWords,
    SelectionHighlight,
  ];
}

/**
 * Selects the whole text, so that new text takes over its styles. With the browser's own selection of a whole document,
 * they would be lost.
 */
export function allWordsOf(document: Document): TextSelection {
  const between = [document.resolve(0), document.resolve(document.content.size)] as const;
  return TextSelection.between(...between) as TextSelection;
}

const AlignedLine = Node.create({
  name: 'paragraph',
  group: 'block',
  content: 'inline*',
  addAttributes: () => ({
    textAlign: {
      default: null,
      parseHTML: ({ style }) => style.textAlign || null,
      renderHTML({ textAlign }) {
        const align = textAlignOf(textAlign);
        return align ? { style: `text-align: ${align}` } : {};
      },
    },
  }),
  // A row of a pasted table becomes a line, unless its cells contain lines.
  parseHTML: () => [{ tag: 'p' }, { tag: 'tr', getAttrs: (row) => !row.querySelector('p, div, li') && null }],
  renderHTML: ({ HTMLAttributes }) => ['p', HTMLAttributes, 0],
});

/** This mark encloses the others, so that the thickness of an underline depends on the size of its text. */
const StyledWords = Mark.create({
  name: TEXT_STYLE,
  priority: 1000,
  addAttributes: () => ({
    color: { default: null, parseHTML: (span) => declared(span, 'color') },
    fontFamily: { default: null, parseHTML: (span) => declared(span, 'fontFamily') },
    fontSize: { default: null, parseHTML: (span) => pixelsOf(declared(span, 'fontSize')) },
  }),
  parseHTML: () => [{ tag: 'span' }],
  renderHTML({ mark }) {
    const { color, fontSize, fontFamily } = mark.attrs as TextStyle;
    const style = [
      color && `color: ${color}`,
      fontSize && `font-size: ${fontSize}px`,
      fontFamily && `font-family: ${fontFamily}`,
    ];
    return ['span', { style: style.filter(Boolean).join('; ') }, 0];
  },
});

/** Returns the browser's parsed value of a style in pasted text. The innermost element that has one decides. */
function declared(span: HTMLElement, name: 'color' | 'fontFamily' | 'fontSize'): string | null {
  for (let at: HTMLElement | null = span; at; at = at.parentElement)
    if (at.style[name]) return at.style[name];
  return null;
}

/** Office programs use points for font sizes. Null for any other unit, such as a relative one. */
function pixelsOf(size: string | null): number | null {
  const [, number = 0, unit] = /^([\d.]+)(px|pt)$/.exec(size ?? '') ?? [];
  const pixels = unit === 'pt' ? Math.round((Number(number) * 4) / 3) : Number(number);
  return pixels > 0 ? Math.min(pixels, FONT_SIZES.max) : null;
}

/** The library's own keys, except for the one that clears a document, because that would also reset the alignment. */
const TextKeys = extensions.Keymap.extend({
  addProseMirrorPlugins: () => [keepStylesOfNewWords()],
});

const SelectAllWords = Extension.create({
  name: 'selectAllWords',
  addKeyboardShortcuts() {
    return {
      'Mod-a': ({ editor: { state, view } }) => {
        view.dispatch(state.tr.setSelection(allWordsOf(state.doc)));
        return true;
      },
    };
  },
});

/** Highlights the selected text while a control of the toolbar has the focus. */
const SelectionHighlight = Extension.create({
  name: 'selectionHighlight',
  addProseMirrorPlugins() {
    const { editor } = this;
    const decorations = ({ doc, selection: { from, to } }: EditorState) =>
      editor.isFocused
        ? null
        : DecorationSet.create(doc, [Decoration.inline(from, to, { class: 'bg-primary/25' })]);
    return [new Plugin({ props: { decorations } })];
  },
});
