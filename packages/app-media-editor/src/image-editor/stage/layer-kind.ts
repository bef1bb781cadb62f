import type { Handle, Point } from '@velmora/core/media-editor/image-editor/geometry';
import type { Layer, TextBoxOf } from '@velmora/core/media-editor/image-editor/layer';
import type {
  ImageEditorStore,
  PointerDrag,
} from '@velmora/hooks/media-editor/image-editor/image-editor-state';
import type Konva from 'konva';

/**
 * Draws the layers of one type, for one scene. The scene itself knows no types: it places the group of each layer, and
 * asks the layer's kind for what lies in it.
 */
export interface LayerKind<Drawn extends Layer = Layer> {
  /** Over a layer of this kind. */
  cursor: string;
  /**
   * A new node that shows the layer, drawn in the layer's own coordinates: its origin is the layer's `x` and `y`. It
   * stands in its layer's group before the kind is asked for the next one, so a node without a parent was destroyed,
   * and the kind forgets it.
   */
  make(layer: Drawn): Konva.Group;
  /** Draws a node of `make` again, for the layer as it is now. A node that the kind does not know stays as it is. */
  redraw(node: Konva.Group, layer: Drawn): void;
  /** Fulfilled once all that the layer is drawn with has loaded or failed. Never rejects. */
  settled(layer: Drawn): Promise<void>;
  /** What a press on a handle of the picked layer begins. Null: nothing. */
  startHandle?(
    store: ImageEditorStore,
    layerId: string,
    handle: Handle,
    pointer: Point,
    client: Point,
    textBox: TextBoxOf,
  ): PointerDrag | null;
  /** Names each layer that must be drawn again although none of its fields changed. Returns what unsubscribes. */
  watch?(onStale: (layerId: string) => void): () => void;
}
