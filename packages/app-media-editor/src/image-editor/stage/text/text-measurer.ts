import type { MeasureText } from './rich-text-layout';

/** Measures on a canvas that is not on the page. */
export function createTextMeasurer(): MeasureText {
  let pen: CanvasRenderingContext2D | null = null;
  let fontNow = '';
  return (text, font) => {
    pen ??= document.createElement('canvas').getContext('2d');
    if (!pen) throw new Error('This page draws no 2D canvas, so no text can be measured.');
    if (font !== fontNow) writeFont(pen, font);
    fontNow = font;
    const { width, fontBoundingBoxAscent, fontBoundingBoxDescent } = pen.measureText(text);
    return { width, ascent: fontBoundingBoxAscent, descent: fontBoundingBoxDescent };
  };
}

/**
 * Sets the font of a canvas. A canvas ignores a font that it cannot read, so a plain one of the same size is set first:
 * otherwise such words would be drawn in the font of the words before them.
 */
export function writeFont(pen: CanvasRenderingContext2D, font: string): void {
  // A canvas that is not on the page does not know its language, and would draw Chinese words in Japanese forms.
  pen.lang = document.documentElement.lang;
  pen.font = `${font.slice(0, font.indexOf('px ') + 3)}sans-serif`;
  pen.font = font;
}
