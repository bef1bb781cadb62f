import { DEFAULT_TEXT_COLOR } from '@velmora/core/media-editor/image-editor/text-layer';
import { ColourPick } from '@velmora/ui/form/colour-pick';
import { useState } from 'react';
import type { TextControlProps } from './editor-value';
import { TEXT_STYLE } from './text-document';

/** Shows the colour that was picked here last, not that of the picked words. */
export function TextColourPick({ editor }: TextControlProps) {
  const [shown, show] = useState(DEFAULT_TEXT_COLOR);
  return (
    <ColourPick
      aria-label="文字顏色"
      value={shown}
      onChange={(color) => {
        show(color);
        editor.commands.setMark(TEXT_STYLE, { color });
      }}
    />
  );
}
