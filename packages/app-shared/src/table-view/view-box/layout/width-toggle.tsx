/*
 * Draws one button for each entry of `LAYOUT_WIDTHS` and marks the one that equals `value` as
 * pressed. It keeps no state: a press only reports the width, and the mark moves when the parent
 * passes the new value.
 */
import { cn } from '@velmora/core/look/cn';
import type { FieldWidth } from '@velmora/core/custom-table/field-layout/field-layout';
import {
  LAYOUT_WIDTH_GROUP_LABEL,
  LAYOUT_WIDTHS,
  WIDTH_ICONS,
} from '@velmora/core/table-view/field-layout/layout-words';
import { Icon } from '@velmora/ui/button/icon';

export interface WidthToggleProps {
  value: FieldWidth;
  disabled: boolean;
  /**
   * Also called when the width that is already set is pressed again.
   */
  onResize: (width: FieldWidth) => void;
}

/**
 * The look of the chosen width hangs on `aria-pressed`, so what is seen and what a screen reader
 * says come from the same attribute.
 */
const SEGMENT_CLASS =
  'inline-flex size-6 cursor-pointer items-center justify-center rounded-sm text-muted transition-colors not-disabled:hover:text-ink aria-pressed:bg-surface-3 aria-pressed:text-ink aria-pressed:shadow-sm disabled:cursor-not-allowed dark:aria-pressed:bg-surface-press';

/** Sets the width of a field in a row's dialog. */
export const WidthToggle = ({ value, disabled, onResize }: WidthToggleProps) => (
  <div
    role="group"
    aria-label={LAYOUT_WIDTH_GROUP_LABEL}
    className={cn('inline-flex shrink-0 rounded-md bg-surface-press p-0.5', disabled && 'opacity-50')}
  >
    {LAYOUT_WIDTHS.map(({ width, words }) => (
      <button
        key={width}
        type="button"
        data-tip={words}
        aria-label={words}
        aria-pressed={width === value}
        data-test="field-layout-width"
        data-width={width}
        disabled={disabled}
        onClick={() => onResize(width)}
        className={SEGMENT_CLASS}
      >
        <Icon name={WIDTH_ICONS[width]} />
      </button>
    ))}
  </div>
);
