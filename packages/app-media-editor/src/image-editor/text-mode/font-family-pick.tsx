/*
 * Offers a fixed list of fonts and writes the chosen one to two places: the store, whose value the
 * list shows, and the text editor, as an attribute of the style mark. Moving the caret writes
 * nothing to the store here, so the shown font stays.
 */
import { DEFAULT_FONT_FAMILY } from '@velmora/core/media-editor/image-editor/text-layer';
import { useImageEditorStore } from '@velmora/hooks/media-editor/image-editor/use-image-editor-store';
import { SelectGroup } from '@velmora/ui/form/select/select-group';
import { Tooltip } from '@velmora/ui/tooltip/tooltip';
import { useEditor } from '../editor-context';
import type { TextControlProps } from './editor-value';
import { TEXT_STYLE } from './text-document';

/** Each font is followed by its replacements on other systems. */
const FONT_FAMILIES = [
  { value: DEFAULT_FONT_FAMILY, label: '黑體' },
  { value: 'serif', label: '明體' },
  { value: '"DFKai-SB", BiauKai, "Kaiti TC", serif', label: '楷體' },
  { value: 'monospace', label: '等寬字體' },
  { value: 'Arial, sans-serif', label: 'Arial' },
  { value: 'Verdana, sans-serif', label: 'Verdana' },
  { value: 'Georgia, serif', label: 'Georgia' },
  { value: '"Times New Roman", serif', label: 'Times New Roman' },
];

/** Shows the font that was chosen here last, not that of the selected text. */
export function FontFamilyPick({ editor }: TextControlProps) {
  const { store } = useEditor();
  const shown = useImageEditorStore(store, (state) => state.textFontFamily);
  return (
    <Tooltip content="字型">
      <div className="w-28 shrink-0">
        <SelectGroup
          aria-label="字型"
          value={shown}
          options={FONT_FAMILIES}
          onChange={(fontFamily) => {
            // Any other value is not a font family, and changes neither the store nor the text.
            if (typeof fontFamily !== 'string') return;
            store.getState().setTextFontFamily(fontFamily);
            // The command merges the font into the attributes that the mark already has, so colour
            // and size stay. If nothing is selected, it applies to the next typed text.
            editor.commands.setMark(TEXT_STYLE, { fontFamily });
          }}
          className="h-8 text-xs"
        />
      </div>
    </Tooltip>
  );
}
