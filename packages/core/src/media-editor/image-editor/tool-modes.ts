import type { Layer, ToolMode } from './layer';

type ModeOfKind = Partial<Record<Layer['type'], ToolMode>>;

const TOOL_MODE_AFTER_ADDING: ModeOfKind = { IMAGE: 'IMAGE', DRAWING: 'DRAWING' };

/**
 * A picked drawing is never entered with the pen: a turned drawing turns about the middle of its content, so a new
 * stroke would shift all the others.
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

/** A press beside the layers leaves the canvas toolbar open, so that its handles stay within reach. */
export function modeAfterEmptyClick(mode: ToolMode): ToolMode {
  return mode === 'CANVAS' ? 'CANVAS' : 'SELECT';
}
