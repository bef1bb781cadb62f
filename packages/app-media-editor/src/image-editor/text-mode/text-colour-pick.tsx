import { DEFAULT_TEXT_COLOR } from '@velmora/core/media-editor/image-editor/text-layer';
import { useImageEditorStore } from '@velmora/hooks/media-editor/image-editor/use-image-editor-store';
import { ColourPick } from '@velmora/ui/form/colour-pick';
import { useEditor } from '../editor-context';
import { hexOfColour } from '../stage/hex-of-colour';
import type { TextControlProps } from './editor-value';
import { pickedLooks } from './picked-looks';
import { TEXT_STYLE } from './text-document';

/** Shows the colour that was picked here last, not that of the picked words. */
export function TextColourPick({ editor }: TextControlProps) {
  const { store } = useEditor();
  const shown = useImageEditorStore(store, (state) => state.textColour);
  return (
    <ColourPick
      aria-label="文字顏色"
      value={shown}
      pickerStart={() => colourBesides(pickedLooks(editor, 'color'))}
      onChange={(color) => {
        store.getState().setTextColour(color);
        editor.commands.setMark(TEXT_STYLE, { color });
      }}
    />
  );
}

/**
 * The colour with which the browser's picker starts. It reports no choice of that very colour. So if the words have
 * several, it starts one step beside the first: choosing the first one for all of them then counts.
 */
function colourBesides([first, ...others]: readonly (string | null)[]): string {
  const colour = hexOfColour(first ?? DEFAULT_TEXT_COLOR);
  if (others.length === 0) return colour;
  const beside = Number.parseInt(colour.slice(1), 16) ^ 1;
  return `#${beside.toString(16).padStart(6, '0')}`;
}
