/*
 * Draws one round colour button with a tooltip. It keeps no state: the caller decides through
 * `isCurrent` which swatch gets the ring, and a press calls `onPick` even on the current swatch.
 */
import { cn } from '@velmora/core/look/cn';
import {
  OPTION_COLOR_SWATCH_CLASSES,
  OPTION_COLOR_SWATCH_PLAIN,
} from '@velmora/core/custom-table/option-colors/option-color-looks';
import type { OptionColor } from '@velmora/core/custom-table/option-colors/option-colors';
import { Tooltip } from '@velmora/ui/tooltip/tooltip';

interface SwatchButtonProps {
  /** Null removes the colour. */
  color: OptionColor | null;
  /**
   * The button has no content, so this text is also its accessible name.
   */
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
