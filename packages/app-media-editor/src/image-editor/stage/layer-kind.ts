import type { Handle, Point } from '@velmora/core/media-editor/image-editor/geometry';
import type { Layer, TextBoxOf } from '@velmora/core/media-editor/image-editor/layer';
import type {
  ImageEditorStore,
  PointerDrag,
} from '@velmora/hooks/media-editor/image-editor/image-editor-state';
import type Konva from 'konva';

/**
 * Draws the layers of one type in a scene. The scene itself knows no types: it positions the group of each layer, and
 * asks the layer's kind for the content.
 */
export interface LayerKind<Drawn extends Layer = Layer> {
  /** The cursor above a layer of this kind. */
  cursor: string;
  /**
   * Returns a new node that shows the layer. Its coordinates start at the layer's `x` and `y`. The caller must add it
   * to a group before it calls `make` again, because nodes without a parent count as destroyed and are forgotten.
   */
  make(layer: Drawn): Konva.Group;
  /** Updates a node from `make` to the current layer. An unknown node is not changed. */
  redraw(node: Konva.Group, layer: Drawn): void;
  /** Resolves once everything that the layer needs has loaded or failed. Never rejects. */
  settled(layer: Drawn): Promise<void>;
  /** Returns the drag that a press on a handle of the selected layer starts, or null if there is none. */
  startHandle?(
    store: ImageEditorStore,
    layerId: string,
    handle: Handle,
    pointer: Point,
    client: Point,
    textBox: TextBoxOf,
  ): PointerDrag | null;
  /**
   * Calls `onStale` for each layer that must be drawn again although its data has not changed. Returns the function
   * that unsubscribes.
   */
  watch?(onStale: (layerId: string) => void): () => void;
}
