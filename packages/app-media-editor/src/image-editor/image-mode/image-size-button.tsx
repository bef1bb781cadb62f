/*
 * Renders a toolbar button that opens a panel with the width and height of the selected picture
 * and a checkbox for keeping their ratio. Each field gets the picture and the state of the
 * checkbox and commits its own text to the store, so no sizes are held here. Without a selected
 * picture the fields are left out, while the checkbox stays.
 */
import { useMediaQuery } from '@velmora/hooks/shared/use-media-query';
import { CheckRow } from '@velmora/ui/form/choices/check-row';
import { PopoverPanel } from '@velmora/ui/menu/popover-panel';
import { useState } from 'react';
import { EditorIcon } from '../parts/editor-icon';
import { ToolbarIconButton } from '../parts/toolbar-button';
import { usePickedPicture } from './picked-picture';
import { SideField } from './side-field';

export function ImageSizeButton() {
  const picture = usePickedPicture();
  const isPhone = useMediaQuery('(max-width: 768px)');
  const [isOpen, setIsOpen] = useState(false);
  // This is held here and not in the fields, which are mounted anew for each picture, so the
  // choice lasts when another picture is selected.
  const [keepsRatio, setKeepsRatio] = useState(true);
  return (
    <PopoverPanel
      open={isOpen}
      onOpenChange={setIsOpen}
      trigger={
        <ToolbarIconButton label="圖片大小" active={isOpen}>
          <EditorIcon name="scale" size={18} />
        </ToolbarIconButton>
      }
      side="bottom"
      align={isPhone ? 'end' : 'center'}
      sideOffset={8}
      className="flex w-52 flex-col gap-3 p-3"
    >
      <h3 className="font-semibold">圖片大小</h3>
      {picture && (
        // With this key, text that was typed for one picture is never applied to another.
        <div key={picture.id} className="flex flex-col gap-2">
          <SideField layer={picture} dimension="width" label="寬度" keepRatio={keepsRatio} />
          <SideField layer={picture} dimension="height" label="高度" keepRatio={keepsRatio} />
        </div>
      )}
      <div className="border-t border-line pt-3">
        <CheckRow
          className="-mx-2 -mb-1.5"
          checked={keepsRatio}
          onCheckedChange={(keeps) => setKeepsRatio(keeps === true)}
        >
          等比例修改
        </CheckRow>
      </div>
    </PopoverPanel>
  );
}
