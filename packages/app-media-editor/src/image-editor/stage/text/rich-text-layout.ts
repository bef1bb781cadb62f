import type { Size } from '@velmora/core/media-editor/image-editor/geometry';
import type { TextAlign } from '@velmora/core/media-editor/image-editor/layer';
import {
  LINE_BREAK,
  type TextParagraph,
  type TextRun,
} from '@velmora/core/media-editor/image-editor/text-runs';

/** A run with all its styles and its position in the line. */
export interface PlacedRun extends TextRun {
  color: string;
  fontSize: number;
  fontFamily: string;
  /** The left end. */
  x: number;
  width: number;
}

export interface TextLine {
  /** The left end and the top of the line. */
  x: number;
  y: number;
  width: number;
  height: number;
  /** The `y` of the baseline. */
  baseline: number;
  runs: readonly PlacedRun[];
}

/** The layout of a text layer in its own units, measured from its top left corner. */
export interface TextLayout extends Size {
  lines: readonly TextLine[];
}

/** The styles of text that sets none. */
export interface TextDefaults {
  fontSize: number;
  fontFamily: string;
  color: string;
  align: TextAlign;
}

export interface MeasuredText {
  width: number;
  /** How far the font extends above the baseline, and below it. */
  ascent: number;
  descent: number;
}

/** `font` has the format of a canvas's `font`. */
export type MeasureText = (text: string, font: string) => MeasuredText;

// `TypingBox` uses the same three values, so that no text moves when it is opened for typing.
/** A multiple of the font size. */
export const TEXT_LINE_HEIGHT = 1.5;
/** In units of the layer, on every side of the text. */
export const TEXT_PADDING = 4;
/** In units of the layer, without the padding. */
export const LEAST_TEXT_WIDTH = 50;

/** Lays out the text as the browser does while it is typed. Lines never wrap. */
export function layoutRichText(
  paragraphs: readonly TextParagraph[],
  defaults: TextDefaults,
  measure: MeasureText,
): TextLayout {
  const plain = { bold: false, italic: false, ...defaults };
  const strut = extentOf(defaults.fontSize, measure('', fontOf(plain)));
  const lines = paragraphs.flatMap(({ align, pieces }) =>
    linesOf(pieces).map((runs) => measuredLine(runs, align ?? defaults.align)),
  );
  const room = lines.reduce((widest, { width }) => Math.max(widest, width), LEAST_TEXT_WIDTH);

  let y = TEXT_PADDING;
  const placed = lines.map(({ align, width, above, below, runs }): TextLine => {
    const start = TEXT_PADDING + (room - width) * (SPACE_BEFORE[align] ?? 0);
    const line = { x: start, y, width, height: above + below, baseline: y + above };
    y += line.height;
    let x = start;
    return {
      ...line,
      runs: runs.map((run) => {
        const placedRun = { ...run, x };
        x += run.width;
        return placedRun;
      }),
    };
  });
  return { width: room + 2 * TEXT_PADDING, height: y + TEXT_PADDING, lines: placed };

  function measuredLine(runs: readonly TextRun[], align: TextAlign) {
    const line = { align, width: 0, ...strut };
    const measured = runs.map((run) => {
      const filled = {
        ...run,
        color: run.color ?? defaults.color,
        fontSize: run.fontSize ?? defaults.fontSize,
        fontFamily: run.fontFamily ?? defaults.fontFamily,
      };
      const size = measure(run.text, fontOf(filled));
      const { above, below } = extentOf(filled.fontSize, size);
      line.width += size.width;
      line.above = Math.max(line.above, above);
      line.below = Math.max(line.below, below);
      return { ...filled, width: size.width };
    });
    return { ...line, runs: measured };
  }
}

/** Returns the font of a run in the format of a canvas's `font`. */
export function fontOf({
  bold,
  italic,
  fontSize,
  fontFamily,
}: Pick<PlacedRun, 'bold' | 'italic' | 'fontSize' | 'fontFamily'>): string {
  return `${italic ? 'italic ' : ''}${bold ? 'bold ' : ''}${fontSize}px ${fontFamily}`;
}

/** The share of the free space that comes before the text of a line. */
const SPACE_BEFORE: Partial<Record<string, number>> = { center: 0.5, right: 1 };

/**
 * Returns how far text of one size extends above and below its baseline, including the line spacing. Chromium rounds
 * the upper part down. This must do the same, because the text would otherwise move whenever it is opened for typing.
 */
function extentOf(fontSize: number, { ascent, descent }: MeasuredText) {
  const height = TEXT_LINE_HEIGHT * fontSize;
  const above = Math.floor((height - ascent - descent) / 2) + ascent;
  return { above, below: height - above };
}

/** A line break at the very end of a paragraph adds no line, as in HTML. */
function linesOf(pieces: TextParagraph['pieces']): readonly (readonly TextRun[])[] {
  const lines: TextRun[][] = [[]];
  for (const [at, piece] of pieces.entries()) {
    if (piece !== LINE_BREAK) lines.at(-1)!.push(piece);
    else if (at < pieces.length - 1) lines.push([]);
  }
  return lines;
}
