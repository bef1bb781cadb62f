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

/** The styles that are stored as values and not as separate marks. */
export type TextStyle = Partial<Pick<TextRun, 'color' | 'fontSize' | 'fontFamily'>>;

export const TEXT_STYLE = 'textStyle';

/** Each is also the name of a mark in the text editor. */
const MARKS = ['bold', 'italic', 'underline', 'strike'] as const;

/**
 * Converts the text of a layer for the text editor. This uses the parsed text and not its HTML, so that nothing in a
 * stored text can run or load, no space is lost, and inherited styles are set on the text itself.
 */
export function documentOf(
  { content, textAlign, defaultFontSize }: Pick<TextLayer, 'content' | 'textAlign' | 'defaultFontSize'>,
  schema: Schema,
): Node {
  const nodeOf = (piece: TextParagraph['pieces'][number]): Node[] => {
    if (piece === LINE_BREAK) return [schema.nodes.hardBreak!.create()];
    // A canvas draws each of these characters as one space.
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

/** Returns the text as it is stored in a layer. */
export function htmlOfDocument(document: Node): string {
  return textHtmlOf(
    document.children.map(({ attrs, children }) => {
      const pieces = children.map((node) => (node.isText ? runOf(node) : LINE_BREAK));
      // The editor shows an empty line after a last line break, but stored paragraphs don't.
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
