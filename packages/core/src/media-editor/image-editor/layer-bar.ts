import { type Point, type Size, turnedBox } from './geometry';
import type { Layer, TextBoxOf, ToolMode } from './layer';
import { layerBoxOf } from './layer-box';

type BarRule = (layer: Layer, toolMode: ToolMode) => boolean;

const LAYER_BAR_RULES: Partial<Record<Layer['type'], BarRule>> = {
  IMAGE: () => true,
  TEXT: (_, toolMode) => toolMode === 'SELECT' || toolMode === 'TEXT_SELECT',
  DRAWING: (layer, toolMode) =>
    layer.type === 'DRAWING' && layer.contentBounds !== undefined && toolMode === 'DRAWING_SELECT',
};

const NO_LAYER_BAR: BarRule = () => false;

/** Whether the toolbar of a selected layer is shown. */
export function layerBarShownOf(layer: Layer, toolMode: ToolMode): boolean {
  return layer.isVisible && (LAYER_BAR_RULES[layer.type] ?? NO_LAYER_BAR)(layer, toolMode);
}

/** The position of the toolbar on the canvas: below the layer, in the middle. */
export function layerBarAnchorOf(layer: Layer, canvasSize: Size, textBox: TextBoxOf): Point | null {
  const box = layerBoxOf(layer, canvasSize, textBox);
  if (!box) return null;
  const { left, right, bottom } = turnedBox(box, layer.scale, layer.rotation);
  return { x: (left + right) / 2, y: bottom };
}
