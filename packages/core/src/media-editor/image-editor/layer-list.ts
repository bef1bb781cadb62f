import type { Layer, LayerChanges } from './layer';

/**
 * Moves a layer to the place of another one. Returns the same array if one of them is missing, because any new array
 * counts as an edit.
 */
export function movedLayers(layers: readonly Layer[], fromId: string, toId: string): readonly Layer[] {
  const from = layers.findIndex(({ id }) => id === fromId);
  const to = layers.findIndex(({ id }) => id === toId);
  if (from === -1 || to === -1) return layers;
  return layers.toSpliced(from, 1).toSpliced(to, 0, layers[from]!);
}

/** Changes one layer. Use this for every change, so that all other layers stay the same objects. */
export function layersWithChanges(
  layers: readonly Layer[],
  id: string,
  changes: LayerChanges,
): readonly Layer[] {
  return layers.map((layer) => (layer.id === id ? ({ ...layer, ...changes } as Layer) : layer));
}
