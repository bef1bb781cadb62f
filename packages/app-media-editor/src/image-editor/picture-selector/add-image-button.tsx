import { useMediaEditor } from '@velmora/hooks/media-editor/frame/media-editor-context';
import { loadAssetsOfEveryKind } from '@velmora/hooks/media-editor/frame/opening-reads';
import { useState } from 'react';
import { EditorIcon } from '../parts/editor-icon';
import { ToolButton } from '../tool-panel/tool-button';
import { ImageSelector } from './image-selector';

export function AddImageButton({ toolPanelElement }: { toolPanelElement: HTMLElement | null }) {
  const { stores } = useMediaEditor();
  const [isOpen, setOpen] = useState(false);
  const [button, setButton] = useState<HTMLButtonElement | null>(null);
  const close = () => {
    setOpen(false);
    // The picker filtered the shared asset list. It is read again, because the sidebar would otherwise show the
    // filtered count.
    void loadAssetsOfEveryKind(stores);
  };
  return (
    <>
      <ToolButton
        ref={setButton}
        tooltip="新增圖片"
        active={isOpen}
        aria-haspopup="dialog"
        aria-expanded={isOpen}
        onClick={() => (isOpen ? close() : setOpen(true))}
      >
        <EditorIcon name="image" />
      </ToolButton>
      {isOpen && (
        <ImageSelector toolPanelElement={toolPanelElement} triggerElement={button} onClose={close} />
      )}
    </>
  );
}
