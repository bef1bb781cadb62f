import type { EditorData } from '@velmora/core/media-editor/image-editor/layer';
import { layerToStorage } from '@velmora/core/media-editor/image-editor/stored-layer';
import type { ImageEditorState } from './image-editor-state';

/**
 * The canvas of the editor at one moment. Each edit replaces at least one of the two objects, so they are compared by
 * identity.
 */
export type HeldCanvas = Pick<ImageEditorState, 'layers' | 'canvasSize'>;

export function canvasOf({ layers, canvasSize }: ImageEditorState): HeldCanvas {
  return { layers, canvasSize };
}

/** Whether the editor still has exactly this canvas. */
export function holdsCanvas(state: ImageEditorState, canvas: HeldCanvas | null): boolean {
  return canvas !== null && state.layers === canvas.layers && state.canvasSize === canvas.canvasSize;
}

/** The canvas in the form in which it is saved. */
export function snapshotOf({ canvasSize, layers }: HeldCanvas): EditorData {
  return { canvas: { ...canvasSize }, layers: layers.map(layerToStorage) };
}
