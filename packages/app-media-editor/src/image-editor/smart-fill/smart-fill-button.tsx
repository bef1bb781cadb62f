/*
 * Puts the smart fill tool into the toolbar and writes its result into the design.
 * `usePictureWindow` supplies the layer being edited, and the window is mounted as long as there
 * is one. When a filled picture arrives, the layer is changed first, then the window closes and
 * the assets are read again.
 */
import { filledLayerChange, imageLayerOf } from '@velmora/core/media-editor/image-editor/image-layer-rules';
import { loadAssets } from '@velmora/hooks/media-editor/asset/asset-reads';
import { keepPictureOfDesign } from '@velmora/hooks/media-editor/image-editor/keep-pictures';
import { useMediaEditor } from '@velmora/hooks/media-editor/frame/media-editor-context';
import { useEditor } from '../editor-context';
import { usePictureWindow } from '../image-mode/use-picture-window';
import { EditorIcon } from '../parts/editor-icon';
import { ToolbarIconButton } from '../parts/toolbar-button';
import { SmartFillWindow } from './smart-fill-window';

/** The button 「智慧填補」 and its window. */
export function SmartFillButton() {
  const { store } = useEditor();
  const { http, assets } = useMediaEditor().stores;
  const { layer, open, close } = usePictureWindow();

  const show = (id: string, assetUrl: string) => {
    const { layers, updateLayer } = store.getState();
    // The layer is looked up again by its id, because it may have been changed or removed during
    // the filling. If it is gone, nothing is updated, but the window still closes.
    const now = imageLayerOf(layers.find((each) => each.id === id));
    if (now) {
      updateLayer(id, filledLayerChange(now, assetUrl));
      void keepPictureOfDesign({ http, assets }, assetUrl);
    }
    close();
    void loadAssets({ http, assets });
  };

  return (
    <>
      <ToolbarIconButton
        label="智慧填補"
        active={layer !== null}
        onClick={open}
        data-testid="smart-fill-button"
      >
        <EditorIcon name="wand" size={18} />
      </ToolbarIconButton>
      {layer && (
        <SmartFillWindow
          key={layer.id}
          layer={layer}
          onClose={close}
          onFilled={(assetUrl) => show(layer.id, assetUrl)}
        />
      )}
    </>
  );
}
