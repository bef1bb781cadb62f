import type { Size } from './geometry';
import { type Layer, NEW_LAYER, type TextLayer } from './layer';

export const DEFAULT_FONT_FAMILY = 'sans-serif';
export const DEFAULT_TEXT_COLOR = '#000000';

/** The style of text that has none of its own. */
export const TEXT_DEFAULTS = {
  defaultFontSize: 24,
  defaultFontFamily: DEFAULT_FONT_FAMILY,
  defaultColor: DEFAULT_TEXT_COLOR,
};

/** The assumed size of a new text until it is measured. */
const NEW_TEXT_BOX: Size = { width: 152, height: 40 };

export function newTextLayer(canvasSize: Size): TextLayer {
  const style = `font-size: 24px; font-family: ${DEFAULT_FONT_FAMILY}; color: ${DEFAULT_TEXT_COLOR};`;
  return {
    id: crypto.randomUUID(),
    type: 'TEXT',
    content: `<p style="${style}">點擊編輯文字</p>`,
    textAlign: 'left',
    ...TEXT_DEFAULTS,
    x: (canvasSize.width - NEW_TEXT_BOX.width) / 2,
    y: (canvasSize.height - NEW_TEXT_BOX.height) / 2,
    ...NEW_LAYER,
  };
}

export function textLayerOf(layer: Layer | null | undefined): TextLayer | null {
  return layer?.type === 'TEXT' ? layer : null;
}
