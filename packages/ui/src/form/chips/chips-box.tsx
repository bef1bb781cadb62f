import { cn } from '@velmora/core/look/cn';
import { BOX_CLASS_PLAIN, BOX_FOCUS_INSIDE_CLASS } from '@velmora/core/form/box-look';
import { moreChipsLabel } from '@velmora/core/form/chip-words';
import { useState, type ComponentProps, type ReactNode } from 'react';
import { focusLeaves } from '../../focus-leaves';
import type { ChipsInputChip } from './chip-item';
import { MoreButton } from '../more-button';
import type { DrawnCount } from '../use-drawn-count';
import { useFittingChips } from './use-fitting-chips';

const BOX_CLASS = cn(BOX_CLASS_PLAIN, BOX_FOCUS_INSIDE_CLASS, 'flex w-full min-w-0 flex-col');
const LINE_CLASS = 'flex min-w-0 gap-1 px-1 pt-1';
/** Even a long chip leaves room for the number of hidden chips. */
const CUT_LINE_CLASS = 'overflow-hidden *:max-w-[calc(100%-2.5rem)]';

export interface ChipsBoxProps extends Omit<ComponentProps<'div'>, 'children'> {
  chips: readonly ChipsInputChip[];
  drawn: DrawnCount;
  /** Shows only one line of chips while the focus is elsewhere. */
  oneLine?: boolean;
  /**
   * `isHidden` is true if the chip does not fit into the line. It must then be invisible, but stay in the layout so
   * that its width can be measured.
   */
  renderChip: (chip: ChipsInputChip, index: number, isHidden: boolean) => ReactNode;
  /** The props for the line with the chips. */
  lineProps?: ComponentProps<'div'>;
  /** Shown below the chips. */
  children?: ReactNode;
}

/** The frame of an input with chips. */
export function ChipsBox({
  chips,
  drawn: { drawnCount, drawMore },
  oneLine = false,
  renderChip,
  lineProps: { className: lineClass, ...line } = {},
  className,
  onFocus,
  onBlur,
  children,
  ...rest
}: ChipsBoxProps) {
  const [isFocusInside, setIsFocusInside] = useState(false);
  const isCut = oneLine && !isFocusInside && chips.length > 1;
  const { lineRef, fitting } = useFittingChips(chips, isCut);
  const shownCount = isCut ? Math.min(fitting ?? drawnCount, drawnCount) : drawnCount;
  const left = chips.length - shownCount;

  const items = chips.slice(0, drawnCount).map((chip, index) => renderChip(chip, index, index >= shownCount));
  const mark = isCut ? (
    <span key="more" data-more aria-label={moreChipsLabel(left)} className="shrink-0 text-sm/6 text-muted">
      +{left}
    </span>
  ) : (
    <MoreButton key="more" left={left} onPress={drawMore} />
  );

  return (
    <div
      {...rest}
      className={cn(BOX_CLASS, className)}
      onFocus={(event) => {
        onFocus?.(event);
        if (oneLine) setIsFocusInside(true);
      }}
      onBlur={(event) => {
        onBlur?.(event);
        if (oneLine && focusLeaves(event.currentTarget, event)) setIsFocusInside(false);
      }}
    >
      {chips.length > 0 && (
        <div
          {...line}
          ref={lineRef}
          className={cn(LINE_CLASS, isCut ? CUT_LINE_CLASS : 'flex-wrap', lineClass)}
        >
          {left > 0 ? items.toSpliced(shownCount, 0, mark) : items}
        </div>
      )}
      {children}
    </div>
  );
}
