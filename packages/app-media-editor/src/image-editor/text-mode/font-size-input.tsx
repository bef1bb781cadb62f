/*
 * Sets the font size of the selected text, from a typed number or a menu of presets. Both go
 * through `apply`, which passes only valid sizes to the text editor. The size read back from the
 * editor then feeds the field's draft and the menu's current choice.
 */
import type { Editor } from '@tiptap/core';
import { Icon } from '@velmora/ui/button/icon';
import { ChoiceMenu } from '@velmora/ui/menu/choice-menu';
import { ToolbarNumberInput } from '../parts/toolbar-number-input';
import { useNumberDraft } from '../parts/use-number-draft';
import { type TextControlProps, useEditorValue } from './editor-value';
import { selectedStyles } from './selected-styles';
import { TEXT_STYLE } from './text-document';

const TYPED_SIZES = { min: 8, max: 200 };

const PRESET_SIZES = [12, 14, 16, 18, 20, 24, 28, 32, 40, 48, 64, 80, 96, 128].map((size) => ({
  value: String(size),
  label: String(size),
}));

export function FontSizeInput({ editor }: TextControlProps) {
  const size = useEditorValue(editor, selectedFontSize);
  const { draft, setDraft, reset } = useNumberDraft(size);
  const apply = (words: string) => {
    const fontSize = Number(words);
    // Each key press is checked on its own. Typing 128 first gives 1, which is below 8 and changes
    // nothing, then 12, which is applied, and then 128. An empty field counts as 0 and is refused
    // too.
    const isValid = Number.isInteger(fontSize) && fontSize >= TYPED_SIZES.min && fontSize <= TYPED_SIZES.max;
    if (isValid) editor.commands.setMark(TEXT_STYLE, { fontSize });
  };
  return (
    <div className="flex shrink-0 items-center">
      <ToolbarNumberInput
        aria-label="字級"
        {...TYPED_SIZES}
        placeholder="--"
        value={draft}
        onChange={({ target }) => {
          // The draft also takes values that `apply` refuses, or the first digit of 128 could not
          // stay in the field.
          setDraft(target.value);
          apply(target.value);
        }}
        onBlur={reset}
        onKeyDown={(event) => {
          if (event.key !== 'Enter') return;
          // The text gets the focus, and must not get this key too.
          event.preventDefault();
          editor.view.focus();
        }}
        className="w-12 rounded-r-none"
      />
      <ChoiceMenu
        label="預設字級"
        value={size === null ? null : String(size)}
        choices={PRESET_SIZES}
        onValueChange={apply}
        trigger={<Icon name="chevronDown" />}
        triggerClassName="-ml-px inline-flex h-8 w-6 cursor-pointer items-center justify-center rounded-r-md border border-edge text-xs text-muted hover:bg-surface-hover hover:text-ink"
        contentClassName="w-20"
      />
    </div>
  );
}

/** Returns the font size of the selected text in pixels. Null if there are several. */
export function selectedFontSize(editor: Editor): number | null {
  // A list of just 24 gives 24, and 24 with 48 gives null. The default covers an empty list, as
  // when only empty lines are selected.
  const [size = null, ...others] = selectedStyles(editor, 'fontSize');
  return others.length === 0 ? size : null;
}
