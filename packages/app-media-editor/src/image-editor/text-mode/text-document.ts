import type { Mark, Node, Schema } from '@tiptap/pm/model';
import type { TextLayer } from '@velmora/core/media-editor/image-editor/layer';
import {
  LINE_BREAK,
  type TextParagraph,
  textAlignOf,
  type TextRun,
  textHtmlOf,
  textRunsOf,
} from '@velmora/core/media-editor/image-editor/text-runs';

/** The looks of words that no mark of their own stands for. */
export type TextStyle = Partial<Pick<TextRun, 'color' | 'fontSize' | 'fontFamily'>>;

export const TEXT_STYLE = 'textStyle';

/** Each is a mark of the text editor under the same name. */
const MARKS = ['bold', 'italic', 'underline', 'strike'] as const;

/**
 * The words of a layer as the text editor holds them. They are built from what the stage draws and not from their HTML,
 * so nothing of a stored text can run or load, no space is lost, and what surrounds a word becomes the word's own.
 */
export function documentOf(
  { content, textAlign, defaultFontSize }: Pick<TextLayer, 'content' | 'textAlign' | 'defaultFontSize'>,
  schema: Schema,
): Node {
  const nodeOf = (piece: TextParagraph['pieces'][number]): Node[] => {
    if (piece === LINE_BREAK) return [schema.nodes.hardBreak!.create()];
    // A canvas draws each of these as one space.
    const words = piece.text.replace(/[\t\n\f\r]/g, ' ');
    return words ? [schema.text(words, marksOf(piece, defaultFontSize, schema))] : [];
  };
  const paragraphs = textRunsOf(content).map(({ align, pieces }) =>
    schema.nodes.paragraph!.create(
      { textAlign: align ?? textAlign },
      (pieces.at(-1) === LINE_BREAK ? pieces.slice(0, -1) : pieces).flatMap(nodeOf),
    ),
  );
  return schema.topNodeType.createAndFill(null, paragraphs)!;
}

/** The words as a layer keeps them. */
export function htmlOfDocument(document: Node): string {
  return textHtmlOf(
    document.children.map(({ attrs, children }) => {
      const pieces = children.map((node) => (node.isText ? runOf(node) : LINE_BREAK));
      // The editor shows a line after a last break, and a paragraph as it is kept does not.
      const last = pieces.at(-1) === LINE_BREAK ? ([LINE_BREAK] as const) : [];
      return { align: textAlignOf(attrs.textAlign), pieces: [...pieces, ...last] };
    }),
  );
}

export function textStyleOf(marks: readonly Mark[]): TextStyle {
  return marks.find(({ type }) => type.name === TEXT_STYLE)?.attrs ?? {};
}

function marksOf(run: TextRun, defaultFontSize: number, schema: Schema): Mark[] {
  const { color, fontFamily, fontSize } = run;
  const style = { color, fontFamily, fontSize: fontSize ?? defaultFontSize };
  return [
    schema.marks[TEXT_STYLE]!.create(style),
    ...MARKS.filter((mark) => run[mark]).map((mark) => schema.marks[mark]!.create()),
  ];
}

function runOf({ text = '', marks }: Node): TextRun {
  const has = (mark: (typeof MARKS)[number]) => marks.some(({ type }) => type.name === mark);
  return {
    text,
    bold: has('bold'),
    italic: has('italic'),
    underline: has('underline'),
    strike: has('strike'),
    color: null,
    fontSize: null,
    fontFamily: null,
    ...textStyleOf(marks),
  };
}
