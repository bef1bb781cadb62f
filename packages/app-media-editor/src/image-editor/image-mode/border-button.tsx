import { holdsSameData } from '@velmora/core/value/holds-same-data';
import {
  borderRadiusMax,
  type BorderSettings,
  borderSettingsOf,
  layerWithBorder,
} from '@velmora/core/media-editor/image-editor/picture-border';
import { useImageEditorStore } from '@velmora/hooks/media-editor/image-editor/use-image-editor-store';
import { useRef, useState } from 'react';
import { useEditor } from '../editor-context';
import { EditorIcon } from '../parts/editor-icon';
import { ToolbarIconButton } from '../parts/toolbar-button';
import { BorderPanel } from './border-panel';
import { pickedPictureOf, usePickedPicture } from './picked-picture';

const INITIAL_BORDER: BorderSettings = {
  borderWidth: 4,
  borderStyle: 'none',
  borderColor: '#000000',
  borderRadius: 0,
};

const RADIUS_MAX_WITHOUT_PICTURE = 100;

/** The button 「邊框」 and its panel. The panel stays open until it is closed or another layer is selected. */
export function BorderButton() {
  const { store } = useEditor();
  const button = useRef<HTMLButtonElement>(null);
  const pickedId = useImageEditorStore(store, (state) => state.selectedLayerId);
  const picture = usePickedPicture();
  const [openOn, setOpenOn] = useState<{ layerId: string | null } | null>(null);
  /** The border that was shown last. The panel shows it for a picture without a border. */
  const [held, setHeld] = useState(INITIAL_BORDER);

  const isOpen = openOn !== null && openOn.layerId === pickedId;
  if (openOn && !isOpen) setOpenOn(null);
  const bordered = isOpen ? layerWithBorder(picture) : null;
  const own = bordered && borderSettingsOf(bordered);
  if (own && !holdsSameData(own, held)) setHeld(own);

  // Only a control changes the picture. Opening the panel to look at a border must not.
  const change = (changes: Partial<BorderSettings>) => {
    const next = { ...(own ?? held), ...changes };
    setHeld(next);
    const layer = pickedPictureOf(store.getState());
    if (layer && !holdsSameData(next, own)) store.getState().updateLayer(layer.id, next);
  };

  return (
    <>
      <ToolbarIconButton
        ref={button}
        label="邊框"
        active={isOpen}
        aria-haspopup="dialog"
        aria-expanded={isOpen}
        onClick={() => setOpenOn(isOpen ? null : { layerId: pickedId })}
      >
        <EditorIcon name="border" size={18} />
      </ToolbarIconButton>
      {isOpen && (
        <BorderPanel
          settings={own ?? held}
          radiusMax={picture ? borderRadiusMax(picture) : RADIUS_MAX_WITHOUT_PICTURE}
          onChange={change}
          onClose={() => {
            setOpenOn(null);
            button.current?.focus();
          }}
        />
      )}
    </>
  );
}
