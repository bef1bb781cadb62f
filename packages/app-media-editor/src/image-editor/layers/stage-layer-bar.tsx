/*
 * Picks the selected layer out of the editor store and renders the bar for it, if that layer has
 * one in the current tool mode.
 */
import { layerBarShownOf } from '@velmora/core/media-editor/image-editor/layer-bar';
import { selectedLayerOf } from '@velmora/hooks/media-editor/image-editor/layer-changes';
import { isLayerBarHidden } from '@velmora/hooks/media-editor/image-editor/transform-slice';
import { useImageEditorStore } from '@velmora/hooks/media-editor/image-editor/use-image-editor-store';
import { useEditor } from '../editor-context';
import { LayerBar } from './layer-bar';

/** The toolbar of the selected layer on the canvas. */
export function StageLayerBar() {
  const { store } = useEditor();
  const layerId = useImageEditorStore(store, (state) => {
    const layer = selectedLayerOf(state);
    return layer && layerBarShownOf(layer, state.toolMode) ? layer.id : null;
  });
  const isLocked = useImageEditorStore(store, (state) => selectedLayerOf(state)?.isLocked ?? false);
  // While this is true the bar stays mounted and only gets `visible={false}`. A null `layerId`
  // removes it instead.
  const isMoving = useImageEditorStore(store, isLayerBarHidden);
  return layerId !== null && <LayerBar layerId={layerId} isLocked={isLocked} visible={!isMoving} />;
}
