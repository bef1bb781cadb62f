/*
 * Opens the crop window for the picture that usePictureWindow supplies and writes a confirmed crop
 * to the store as one layer update. Cancelling closes the window without an update.
 */
import { useEditor } from '../../editor-context';
import { EditorIcon } from '../../parts/editor-icon';
import { ToolbarIconButton } from '../../parts/toolbar-button';
import { usePictureWindow } from '../use-picture-window';
import { CropEditor } from './crop-editor';

/** The button 「裁切」 and its window. */
export function CropButton() {
  const { store } = useEditor();
  const { layer, open, close } = usePictureWindow();
  return (
    <>
      <ToolbarIconButton label="裁切" onClick={open}>
        <EditorIcon name="crop" size={18} />
      </ToolbarIconButton>
      {layer && (
        <CropEditor
          key={layer.id}
          layer={layer}
          onCancel={close}
          onConfirm={(change) => {
            // The change goes to the layer shown in the window, whatever is selected by now.
            store.getState().updateLayer(layer.id, change);
            close();
          }}
        />
      )}
    </>
  );
}
