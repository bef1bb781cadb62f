/*
 * Shows the colour of a choice as a round button that opens a panel of swatches. The colour itself
 * is not kept here: a picked swatch goes out through `onPick`, and the button changes only when a
 * new `color` prop arrives. Whether the panel is open is the one piece of local state.
 */
import { useState } from 'react';
import {
  FIELD_SETTINGS_WORDS,
  optionColorLabel,
} from '@velmora/core/custom-table/field-editor/field-settings-words';
import {
  OPTION_COLOR_SWATCH_CLASSES,
  OPTION_COLOR_SWATCH_PLAIN,
} from '@velmora/core/custom-table/option-colors/option-color-looks';
import {
  CUSTOM_TABLE_OPTION_COLORS,
  type OptionColor,
} from '@velmora/core/custom-table/option-colors/option-colors';
import { cn } from '@velmora/core/look/cn';
import { PopoverPanel } from '@velmora/ui/menu/popover-panel';
import { Tooltip } from '@velmora/ui/tooltip/tooltip';

const { optionColor, noColor } = FIELD_SETTINGS_WORDS;

/**
 * The entry with the null name comes first and means no colour. For a choice without a colour,
 * `swatch.name === color` compares null with null, so this swatch is marked as the current one.
 * The labels also serve as React keys, so they must differ.
 */
const SWATCHES = [{ name: null, label: noColor }, ...CUSTOM_TABLE_OPTION_COLORS];

interface OptionColorMenuProps {
  /** The name of the choice. */
  name: string;
  color: OptionColor | null;
  readonly: boolean;
  onPick: (color: OptionColor | null) => void;
}

export function OptionColorMenu({ name, color, readonly, onPick }: OptionColorMenuProps) {
  // `readonly` wins over this state: a panel that is open when `readonly` becomes true is hidden
  // at once.
  const [isOpen, setIsOpen] = useState(false);
  return (
    <PopoverPanel
      open={isOpen && !readonly}
      onOpenChange={setIsOpen}
      side="bottom"
      align="end"
      sideOffset={6}
      className="flex gap-1.5 p-2"
      trigger={
        <button
          type="button"
          disabled={readonly}
          aria-label={optionColorLabel(name)}
          data-tip={optionColor}
          className={cn(
            'size-5 shrink-0 cursor-pointer rounded-full border disabled:cursor-not-allowed disabled:opacity-50',
            color ? OPTION_COLOR_SWATCH_CLASSES[color] : OPTION_COLOR_SWATCH_PLAIN,
          )}
        />
      }
    >
      {SWATCHES.map((swatch) => (
        <SwatchButton
          key={swatch.label}
          color={swatch.name}
          label={swatch.label}
          isCurrent={swatch.name === color}
          onPick={() => {
            onPick(swatch.name);
            // A swatch only calls its `onPick`, so the panel has to be closed here, also when the
            // current colour is picked again.
            setIsOpen(false);
          }}
        />
      ))}
    </PopoverPanel>
  );
}

interface SwatchButtonProps {
  /** Null removes the colour. */
  color: OptionColor | null;
  label: string;
  isCurrent: boolean;
  onPick: () => void;
}

export function SwatchButton({ color, label, isCurrent, onPick }: SwatchButtonProps) {
  return (
    <Tooltip content={label}>
      <button
        type="button"
        aria-label={label}
        aria-pressed={isCurrent}
        onClick={onPick}
        className={cn(
          'size-6 cursor-pointer rounded-full border',
          color ? OPTION_COLOR_SWATCH_CLASSES[color] : OPTION_COLOR_SWATCH_PLAIN,
          isCurrent && 'ring-2 ring-primary ring-offset-2 ring-offset-surface-2',
        )}
      />
    </Tooltip>
  );
}
