import { useState } from 'react';
import { EditorIcon } from '../parts/editor-icon';
import { ToolButton } from '../tool-panel/tool-button';
import { ImageSelector } from './image-selector';

export function AddImageButton({ toolPanelElement }: { toolPanelElement: HTMLElement | null }) {
  const [isOpen, setOpen] = useState(false);
  const [button, setButton] = useState<HTMLButtonElement | null>(null);
  return (
    <>
      <ToolButton
        ref={setButton}
        tooltip="新增圖片"
        active={isOpen}
        aria-expanded={isOpen}
        onClick={() => setOpen(!isOpen)}
      >
        <EditorIcon name="image" />
      </ToolButton>
      {isOpen && (
        <ImageSelector
          toolPanelElement={toolPanelElement}
          triggerElement={button}
          onClose={() => setOpen(false)}
        />
      )}
    </>
  );
}
