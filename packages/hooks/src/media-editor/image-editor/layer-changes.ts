import type { DrawingLayer, Layer, ToolMode } from '@velmora/core/media-editor/image-editor/layer';
import type { SnapGuides } from '@velmora/core/media-editor/image-editor/snapping';
import { modeAfterEmptyClick } from '@velmora/core/media-editor/image-editor/tool-modes';
import type { ImageEditorState } from './image-editor-state';

type Change = Partial<ImageEditorState>;

/** Stops the typing and shuts the text toolbar. */
export const TEXT_CLOSED = { editingTextLayerId: null, textToolbarLayerId: null };

export const NOTHING_PICKED = { selectedLayerId: null, ...TEXT_CLOSED };

/**
 * The change that entering a mode brings. An action writes it first and its own fields after it, so that these win.
 */
export function modeChange(current: ToolMode, next: ToolMode): Change {
  return { toolMode: next, ...(current === 'TEXT_EDIT' && next !== 'TEXT_EDIT' && TEXT_CLOSED) };
}

/** The change that shows the lines at which a step snapped. */
export function guidesShown({ guidesX, guidesY }: SnapGuides): Change {
  return { snapGuidesX: guidesX, snapGuidesY: guidesY };
}

export const NO_GUIDES_SHOWN = { snapGuidesX: [], snapGuidesY: [] };

/** Without a layer, there is nothing for the 「圖層」 panel to list. */
export function withLayers(layers: readonly Layer[]): Change {
  return { layers, ...(layers.length === 0 && { layerListOpen: false }) };
}

/** A layer that is hidden, locked or removed is no longer picked or typed in. */
export function layerLetGoOf(state: ImageEditorState, id: string): Change {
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
 * The steps of a drag, for as long as nothing else touches what it changes. Whatever an undo puts back meanwhile, or
 * takes away, stays so: each step is worked out from the press, and would undo it.
 */
export function whileUntouched<Step extends unknown[]>(
  read: () => unknown,
  move: (...step: Step) => void,
): (...step: Step) => void {
  let left = read();
  return (...step) => {
    if (read() !== left) return;
    move(...step);
    left = read();
  };
}
