/*
 * Draws a box of chips above a text box, while the host owns both the chips and the words. Typing,
 * adding, removing and sorting are only reported through callbacks, and the box changes when new
 * props arrive. Its own state is the chip selected by keyboard and whether the focus is inside.
 * With `oneLine`, that focus decides between a cut line with a count of the rest and the full,
 * wrapped chips.
 */
import { cn } from '@velmora/core/cn';
import { movedItems } from '@velmora/core/drag/drag-list';
import {
  BOX_CLASS_PLAIN,
  BOX_FOCUS_INSIDE_CLASS,
  BOX_PADDING_CLASS,
  BOX_TEXT_CLASS,
} from '@velmora/core/form/box-look';
import { moreChipsLabel } from '@velmora/core/form/chip-words';
import { chipsKeyStep } from '@velmora/core/form/chips-key-step';
import { isImeKey } from '@velmora/core/web/ime-key';
import { useRef, useState, type ComponentProps, type DragEvent, type KeyboardEvent } from 'react';
import { useDragList } from '../drag/use-drag-list';
import { focusLeaves } from '../focus-leaves';
import { ChipItem, SortedChipItem, type ChipsInputChip } from './chip-item';
import { useFittingChips } from './use-fitting-chips';

const BOX_CLASS = cn(BOX_CLASS_PLAIN, BOX_FOCUS_INSIDE_CLASS, 'flex w-full min-w-0 cursor-text flex-col');

const INPUT_CLASS = cn(BOX_TEXT_CLASS, BOX_PADDING_CLASS, 'w-full min-w-0 bg-transparent outline-none');

export interface ChipsInputProps extends Omit<ComponentProps<'div'>, 'children'> {
  chips: readonly ChipsInputChip[];
  /** The words in the text box. */
  value: string;
  onValueChange: (value: string) => void;
  /** Hears Enter with the words as they stand: trimming and turning away doubles is the host's. */
  onAdd?: (value: string) => void;
  onRemove: (id: ChipsInputChip['id']) => void;
  /** Off for a search box, whose words are a query and no value. */
  addOnEnter?: boolean;
  placeholder?: string;
  disabled?: boolean;
  inputType?: 'text' | 'number';
  /** Lets the chips be sorted by dragging; hears their ids in the new order. */
  onReorder?: (ids: ChipsInputChip['id'][]) => void;
  onChipPress?: (id: ChipsInputChip['id']) => void;
  /** Cuts the chips to one line while the focus is elsewhere. */
  oneLine?: boolean;
}

/** One box for several values: their chips on top, the text box under them. */
export function ChipsInput({
  chips,
  value,
  onValueChange,
  onAdd,
  onRemove,
  addOnEnter = true,
  placeholder = '',
  disabled = false,
  inputType = 'text',
  onReorder,
  onChipPress,
  oneLine = false,
  className,
  onClick,
  onFocus,
  onBlur,
  ...rest
}: ChipsInputProps) {
  const input = useRef<HTMLInputElement>(null);
  // An index and not an id, so it may point past the end after the host removes chips. It is
  // cleared when the text box loses the focus.
  const [selected, setSelected] = useState<number | null>(null);
  const [isFocusInside, setIsFocusInside] = useState(false);
  const isCut = oneLine && !isFocusInside;
  const { setLine, fitting } = useFittingChips(chips, isCut);
  const drag = useDragList({
    axis: 'x',
    nested: true,
    onDrop: (_, from, to) => {
      const moved = movedItems(chips, from, to);
      // Nothing is moved here: the chips keep their order until the host passes them in the new
      // one.
      if (moved) onReorder?.(moved.map((chip) => chip.id));
    },
  });

  const isSortable = !!onReorder && !disabled && chips.length > 1;
  // All chips count as shown until `fitting` is known. The minimum matters when chips are removed
  // before the next measurement: with 2 chips and an old `fitting` of 3, the count is 2 and the
  // rest is 0, not -1.
  const shownCount = isCut ? Math.min(fitting ?? chips.length, chips.length) : chips.length;

  const press = (event: KeyboardEvent<HTMLInputElement>) => {
    const box = event.currentTarget;
    if (event.key === 'Enter') {
      // Prevented even if nothing is added, because Enter in a text box would otherwise submit a
      // surrounding form.
      event.preventDefault();
      if (addOnEnter && !isImeKey(event.nativeEvent)) onAdd?.(box.value);
    }
    // During composition, keys such as Backspace and the arrows belong to the input method and
    // must not select or remove chips.
    if (event.nativeEvent.isComposing) return;
    // Both ends of the selection must be 0. If the word "abc" is selected, they are 0 and 3, so
    // the key is treated as one for the text. A `selected` index past the last chip is passed as
    // null.
    const step = chipsKeyStep({
      key: event.key,
      // A number box tells no caret, so its chips are never picked from the keyboard.
      caretAtStart: box.selectionStart === 0 && box.selectionEnd === 0,
      selected: selected !== null && selected < chips.length ? selected : null,
      count: chips.length,
    });
    if (step.preventDefault) event.preventDefault();
    // Compared with null, because 0 is the index of the first chip. The id is looked up in the
    // chips of this render, before the host removes it.
    if (step.remove !== null) onRemove(chips[step.remove]!.id);
    setSelected(step.selected);
  };

  // Chips that do not fit are still rendered and only marked as hidden, because their widths are
  // measured.
  const items = chips.map((chip, index) => {
    const props = {
      chip,
      isPicked: index === selected,
      isHidden: index >= shownCount,
      onRemove: disabled ? undefined : onRemove,
      onPress: onChipPress,
    };
    if (!isSortable) return <ChipItem key={chip.id} {...props} />;
    return <SortedChipItem key={chip.id} {...props} list={drag} index={index} length={chips.length} />;
  });
  const left = chips.length - shownCount;
  if (left > 0) {
    // The count goes before the first hidden chip, because the hidden ones still take up room in
    // the line. With 5 chips of which 3 fit, "+2" comes fourth.
    items.splice(
      shownCount,
      0,
      <span key="more" data-more aria-label={moreChipsLabel(left)} className="shrink-0 text-sm/6 text-muted">
        +{left}
      </span>,
    );
  }

  return (
    <div
      {...rest}
      className={cn(BOX_CLASS, disabled && 'cursor-default', className)}
      onClick={(event) => {
        onClick?.(event);
        // There is no text box while `disabled`, so the ref is null and a click moves no focus.
        input.current?.focus();
      }}
      onFocus={(event) => {
        onFocus?.(event);
        // Focus events bubble in React, so the focus on a button in a chip also opens the line.
        if (oneLine) setIsFocusInside(true);
      }}
      onBlur={(event) => {
        onBlur?.(event);
        // A blur also arrives when the focus moves between the chips and the text box. The line
        // must stay open then, or it would be cut under the pointer.
        if (oneLine && focusLeaves(event.currentTarget, event)) setIsFocusInside(false);
      }}
    >
      {chips.length > 0 && (
        <div
          ref={setLine}
          className={cn(
            'flex min-w-0 gap-1 px-1 pt-1',
            disabled && 'pb-1',
            isCut ? 'overflow-hidden' : 'flex-wrap',
          )}
          {...(isSortable && {
            onDragOver: (event: DragEvent) => {
              // Events from the chips bubble up to here. Only those on the bare strip mean a place
              // after the last chip.
              if (event.target === event.currentTarget) drag.overEnd(event, null, chips.length);
            },
            onDrop: (event: DragEvent) => drag.drop(event, null),
          })}
        >
          {items}
        </div>
      )}
      {!disabled && (
        <input
          ref={input}
          type={inputType}
          value={value}
          placeholder={placeholder}
          autoComplete="off"
          autoCorrect="off"
          autoCapitalize="off"
          onChange={(event) => onValueChange(event.currentTarget.value)}
          onKeyDown={press}
          onBlur={() => setSelected(null)}
          className={INPUT_CLASS}
        />
      )}
    </div>
  );
}
