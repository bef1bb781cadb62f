import { useMediaEditor } from '@velmora/hooks/media-editor/frame/media-editor-context';
import { loadAssetsOfEveryKind } from '@velmora/hooks/media-editor/frame/opening-reads';
import { useUnsavedForm } from '@velmora/hooks/shared/use-unsaved-work';
import { useRef, useState } from 'react';
import { EditorIcon } from '../parts/editor-icon';
import { ToolButton } from '../tool-panel/tool-button';
import { ImageSelector } from './image-selector';

export function AddImageButton({ toolPanelElement }: { toolPanelElement: HTMLElement | null }) {
  const { stores } = useMediaEditor();
  const [isOpen, setOpen] = useState(false);
  const [button, setButton] = useState<HTMLButtonElement | null>(null);
  // A picture cannot be added any more after the person has left the editor, so they are asked, also if the picker was
  // closed meanwhile.
  const addingCount = useRef(0);
  useUnsavedForm({ hasUnsaved: () => addingCount.current > 0, words: () => '' });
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
        <ImageSelector
          toolPanelElement={toolPanelElement}
          triggerElement={button}
          onAdding={(added) => {
            addingCount.current += 1;
            const end = () => void (addingCount.current -= 1);
            added.then(end, end);
          }}
          onClose={close}
        />
      )}
    </>
  );
}
