import type { DrawingLayer, Layer, ToolMode } from '@velmora/core/media-editor/image-editor/layer';
import type { SnapGuides } from '@velmora/core/media-editor/image-editor/snapping';
import { modeAfterEmptyClick } from '@velmora/core/media-editor/image-editor/tool-modes';
import type { ImageEditorState } from './image-editor-state';

type Change = Partial<ImageEditorState>;

/** Ends the editing of a text and closes the text toolbar. */
export const TEXT_CLOSED = { editingTextLayerId: null, textToolbarLayerId: null };

export const NOTHING_PICKED = { selectedLayerId: null, ...TEXT_CLOSED };

/**
 * The changes for switching to another mode. Actions add their own fields after these, so that their values are used.
 */
export function modeChange(current: ToolMode, next: ToolMode): Change {
  return { toolMode: next, ...(current === 'TEXT_EDIT' && next !== 'TEXT_EDIT' && TEXT_CLOSED) };
}

/** The change that shows the lines to which a layer has snapped. */
export function guidesShown({ guidesX, guidesY }: SnapGuides): Change {
  return { snapGuidesX: guidesX, snapGuidesY: guidesY };
}

export const NO_GUIDES_SHOWN = { snapGuidesX: [], snapGuidesY: [] };

/** Without layers, the 「圖層」 panel is closed, because it would be empty. */
export function withLayers(layers: readonly Layer[]): Change {
  return { layers, ...(layers.length === 0 && { layerListOpen: false }) };
}

/** The changes for a layer that is hidden, locked or removed. It is deselected, and its text is no longer edited. */
export function layerDeselected(state: ImageEditorState, id: string): Change {
  const isTyped = state.textToolbarLayerId === id || state.editingTextLayerId === id;
  return {
    ...(state.selectedLayerId === id && {
      ...modeChange(state.toolMode, modeAfterEmptyClick(state.toolMode)),
      selectedLayerId: null,
    }),
    ...(isTyped && TEXT_CLOSED),
  };
}

export function selectedLayerOf({
  layers,
  selectedLayerId,
}: Pick<ImageEditorState, 'layers' | 'selectedLayerId'>): Layer | undefined {
  return layers.find(({ id }) => id === selectedLayerId);
}

export function pickedDrawing(state: ImageEditorState): DrawingLayer | undefined {
  const picked = selectedLayerOf(state);
  return picked?.type === 'DRAWING' ? picked : undefined;
}

/**
 * Stops a drag as soon as something else changes the same layer, such as an undo. Each step of a drag starts from the
 * state at its beginning, so it would revert that change.
 */
export function whileUntouched<Step extends unknown[]>(
  read: () => unknown,
  move: (...step: Step) => void,
): (...step: Step) => void {
  let expected = read();
  return (...step) => {
    if (read() !== expected) return;
    move(...step);
    expected = read();
  };
}
