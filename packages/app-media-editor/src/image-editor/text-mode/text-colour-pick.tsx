import { DEFAULT_TEXT_COLOR } from '@velmora/core/media-editor/image-editor/text-layer';
import { useImageEditorStore } from '@velmora/hooks/media-editor/image-editor/use-image-editor-store';
import { ColourPick } from '@velmora/ui/form/colour-pick';
import { useEditor } from '../editor-context';
import { hexOfColour } from '../stage/hex-of-colour';
import type { TextControlProps } from './editor-value';
import { selectedStyles } from './selected-styles';
import { TEXT_STYLE } from './text-document';

/** Shows the colour that was chosen here last, not that of the selected text. */
export function TextColourPick({ editor }: TextControlProps) {
  const { store } = useEditor();
  const shown = useImageEditorStore(store, (state) => state.textColour);
  return (
    <ColourPick
      aria-label="文字顏色"
      value={shown}
      pickerStart={() => pickerStartColour(selectedStyles(editor, 'color'))}
      onChange={(color) => {
        store.getState().setTextColour(color);
        editor.commands.setMark(TEXT_STYLE, { color });
      }}
    />
  );
}

/**
 * Returns the initial colour of the browser's colour picker. The picker does not report a choice of that same colour.
 * So if the text has several colours, a slightly different one is returned, and the first one can be chosen for the
 * whole text.
 */
function pickerStartColour([first, ...others]: readonly (string | null)[]): string {
  const colour = hexOfColour(first ?? DEFAULT_TEXT_COLOR);
  if (others.length === 0) return colour;
  const nextColour = Number.parseInt(colour.slice(1), 16) ^ 1;
  return `#${nextColour.toString(16).padStart(6, '0')}`;
}
