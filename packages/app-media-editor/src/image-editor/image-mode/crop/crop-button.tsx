import { imageLayerOf } from '@velmora/core/media-editor/image-editor/image-layer-rules';
import { useImageEditorStore } from '@velmora/hooks/media-editor/image-editor/use-image-editor-store';
import { useState } from 'react';
import { useEditor } from '../../editor-context';
import { EditorIcon } from '../../parts/editor-icon';
import { ToolbarIconButton } from '../../parts/toolbar-button';
import { pickedPictureOf } from '../picked-picture';
import { CropEditor } from './crop-editor';

/** 「裁切」 and its window. */
export function CropButton() {
  const { store } = useEditor();
  const [layerId, openOn] = useState<string | null>(null);
  // An upload that ends meanwhile picks its own picture, and the window stays with the one that is being cut. When a
  // version of the design takes the canvas over, nothing is picked any more.
  const layer = useImageEditorStore(store, ({ selectedLayerId, layers }) =>
    selectedLayerId === null ? null : imageLayerOf(layers.find(({ id }) => id === layerId)),
  );
  if (layerId !== null && !layer) openOn(null);

  return (
    <>
      <ToolbarIconButton label="裁切" onClick={() => openOn(pickedPictureOf(store.getState())?.id ?? null)}>
        <EditorIcon name="crop" size={18} />
      </ToolbarIconButton>
      {layer && (
        <CropEditor
          key={layer.id}
          layer={layer}
          onCancel={() => openOn(null)}
          onConfirm={(change) => {
            store.getState().updateLayer(layer.id, change);
            openOn(null);
          }}
        />
      )}
    </>
  );
}
