/*
 * Shows the tools for pictures while the store's tool mode is IMAGE. The mode and the selection
 * are read separately, so the buttons for size and smart fill are rendered only while a picture is
 * selected, whereas those for cropping and borders are rendered either way.
 */
import { useImageEditorStore } from '@velmora/hooks/media-editor/image-editor/use-image-editor-store';
import { useEditor } from '../editor-context';
import { EditorToolbar } from '../parts/editor-toolbar';
import { SmartFillButton } from '../smart-fill/smart-fill-button';
import { BorderButton } from './border-button';
import { CropButton } from './crop/crop-button';
import { ImageSizeButton } from './image-size-button';
import { usePickedPicture } from './picked-picture';

/** The toolbar for a selected picture. */
export function ImageMode() {
  const { store } = useEditor();
  const isShown = useImageEditorStore(store, (state) => state.toolMode === 'IMAGE');
  const hasPicture = usePickedPicture() !== null;
  return (
    <EditorToolbar show={isShown}>
      {hasPicture && <ImageSizeButton />}
      <CropButton />
      <BorderButton />
      {hasPicture && <SmartFillButton />}
    </EditorToolbar>
  );
}
