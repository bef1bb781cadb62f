import type { Layer, ToolMode } from './layer';

type ModeOfKind = Partial<Record<Layer['type'], ToolMode>>;

const TOOL_MODE_AFTER_ADDING: ModeOfKind = { IMAGE: 'IMAGE', DRAWING: 'DRAWING' };

/**
 * Selecting a drawing does not activate the pen. A rotated drawing is rotated around the centre of its content, so a
 * new stroke would move all others.
 */
const TOOL_MODE_AFTER_PICKING: ModeOfKind = {
  IMAGE: 'IMAGE',
  TEXT: 'TEXT_SELECT',
  DRAWING: 'DRAWING_SELECT',
};

export function modeAfterAdding({ type }: Layer): ToolMode {
  return TOOL_MODE_AFTER_ADDING[type] ?? 'SELECT';
}

export function modeAfterPicking({ type }: Layer): ToolMode {
  return TOOL_MODE_AFTER_PICKING[type] ?? 'SELECT';
}

/** While the canvas is being resized, clicking beside the layers keeps its toolbar and handles. */
export function modeAfterEmptyClick(mode: ToolMode): ToolMode {
  return mode === 'CANVAS' ? 'CANVAS' : 'SELECT';
}
