import type { Layer, LayerChanges } from './layer';

/** Returns the same list when either layer is missing: any new list counts as an edit of the design. */
export function movedLayers(layers: readonly Layer[], fromId: string, toId: string): readonly Layer[] {
  const from = layers.findIndex(({ id }) => id === fromId);
  const to = layers.findIndex(({ id }) => id === toId);
  if (from === -1 || to === -1) return layers;
  return layers.toSpliced(from, 1).toSpliced(to, 0, layers[from]!);
}

/** Every write into one layer goes through here, so that all other layers stay the same objects. */
export function layersWithChanges(
  layers: readonly Layer[],
  id: string,
  changes: LayerChanges,
): readonly Layer[] {
  return layers.map((layer) => (layer.id === id ? ({ ...layer, ...changes } as Layer) : layer));
}
