import type { Layer } from '@velmora/core/media-editor/image-editor/layer';
import type Konva from 'konva';

/** The nodes that a layer kind has created, each with its parts and the layer that it shows. */
export function createDrawnNodes<Drawn extends { layer: Layer }>() {
  const drawnByNode = new Map<Konva.Group, Drawn>();
  /** A destroyed node has no parent any more. Apart from those, only the newest node may have none yet. */
  const forgetDestroyed = () => {
    for (const node of drawnByNode.keys()) if (!node.getParent()) drawnByNode.delete(node);
  };
  return {
    add(node: Konva.Group, drawn: Drawn): Konva.Group {
      forgetDestroyed();
      drawnByNode.set(node, drawn);
      return node;
    },
    get: (node: Konva.Group) => drawnByNode.get(node),
    layers(): readonly Drawn['layer'][] {
      forgetDestroyed();
      return [...drawnByNode.values()].map(({ layer }) => layer);
    },
  };
}
