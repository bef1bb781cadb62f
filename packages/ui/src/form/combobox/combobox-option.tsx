/*
 * Draws one option as a row and passes pointer movement and clicks back through `onHover` and
 * `onPick`. It holds no state: the caller decides which row is highlighted and which is selected,
 * and the two can fall on different rows. The data attributes repeat the ARIA state for styling
 * and tests.
 */
import { cn } from '@velmora/core/look/cn';
import type { PickerOption } from '@velmora/core/form/picker-option';
import { OPTION_HINT_CLASS, PILL_CLASS, POPUP_ROW_CLASS } from '@velmora/core/form/popup-look';
import { toVisibleText } from '@velmora/core/text/visible-text';
import type { CSSProperties } from 'react';
import { OptionIcon, OptionTags, pickedDotClass } from '../select/option-parts';

export interface ComboboxOptionProps {
  option: PickerOption;
  /**
   * Must be the `comboboxRowId` of the row's index, because the text input names the highlighted
   * row by it in `aria-activedescendant`.
   */
  id: string;
  highlighted: boolean;
  selected: boolean;
  className?: string;
  style?: CSSProperties;
  onPick: (option: PickerOption) => void;
  onHover: (option: PickerOption) => void;
}

/** One row of the list. All have the same height of one line, because in a long list their positions are calculated. */
export function ComboboxOption({
  option,
  id,
  highlighted,
  selected,
  className,
  style,
  onPick,
  onHover,
}: ComboboxOptionProps) {
  const isEnabled = !option.disabled;
  return (
    <div
      id={id}
      role="option"
      aria-selected={selected}
      aria-disabled={option.disabled || undefined}
      data-highlighted={highlighted ? '' : undefined}
      data-state={selected ? 'checked' : 'unchecked'}
      data-disabled={option.disabled ? '' : undefined}
      className={cn(POPUP_ROW_CLASS, 'h-8 w-full', className)}
      style={style}
      onPointerMove={() => {
        // Movement within the highlighted row reports nothing. If the keys have moved the
        // highlight away, the next movement here takes it back.
        if (isEnabled && !highlighted) onHover(option);
      }}
      onClick={() => {
        // A div still gets clicks when it has `aria-disabled`, so the disabled row is stopped
        // here.
        if (isEnabled) onPick(option);
      }}
    >
      <OptionIcon html={option.iconHtml} />
      <span
        title={toVisibleText(option.label)}
        className={cn('min-w-0 truncate', option.pillClass && [PILL_CLASS, option.pillClass])}
      >
        {toVisibleText(option.label)}
      </span>
      <OptionTags tags={option.tags} />
      {option.hint && <span className={OPTION_HINT_CLASS}>{toVisibleText(option.hint)}</span>}
      {selected && <span className={pickedDotClass(option)} />}
    </div>
  );
}
