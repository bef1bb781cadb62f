import type { MeasureText } from './rich-text-layout';

/** Measures with a canvas that is not part of the page. */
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
 * Sets the font of a canvas. A canvas ignores an invalid font, so a plain one of the same size is set first. Otherwise
 * the text would have the font of the previous one.
 */
export function writeFont(pen: CanvasRenderingContext2D, font: string): void {
  // A canvas that is not part of the page does not know the language, and would use Japanese forms for Chinese
  // characters.
  pen.lang = document.documentElement.lang;
  pen.font = `${font.slice(0, font.indexOf('px ') + 3)}sans-serif`;
  pen.font = font;
}
