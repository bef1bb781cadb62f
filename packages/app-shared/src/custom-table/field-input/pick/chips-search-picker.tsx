import { type NoneWords } from '@velmora/core/async/read';
import { pickListShown } from '@velmora/hooks/custom-table/pick-search';
import { usePickSearch } from '@velmora/hooks/custom-table/use-pick-search';
import { ChipsInput, type ChipsInputProps } from '@velmora/ui/form/chips/chips-input';
import { useRef, useState, type ReactNode } from 'react';
import { useStore } from 'zustand';
import { createBoxPresses } from './box-presses';
import { PickList } from './pick-list';

export interface ChipsSearchPickerProps<Option extends { id: string }> extends Omit<
  ChipsInputProps,
  'ref' | 'value' | 'onValueChange' | 'onAdd' | 'addOnEnter' | 'disabled' | 'inputType'
> {
  /** Called with the trimmed text, which is empty for an empty input. */
  search: (words: string) => Promise<readonly Option[]>;
  /** Whether the search can be used. */
  ready?: boolean;
  /** The ids that are picked already. They are not listed. */
  pickedIds: readonly string[];
  renderOption: (option: Option) => ReactNode;
  isOptionDisabled?: (option: Option) => boolean;
  /** The message if the search finds nothing. */
  none: NoneWords;
  onPick: (option: Option) => void;
}

/** An input that searches while the person types, and shows each picked item as a chip. */
export function ChipsSearchPicker<Option extends { id: string }>({
  search: find,
  ready = true,
  pickedIds,
  renderOption,
  isOptionDisabled = () => false,
  none,
  onPick,
  onFocus,
  onBlur,
  onMouseDown,
  onPointerDownCapture,
  ...box
}: ChipsSearchPickerProps<Option>) {
  const element = useRef<HTMLDivElement>(null);
  const [presses] = useState(createBoxPresses);
  const search = usePickSearch<Option>({
    search: find,
    ready: () => ready,
    pickedIds: () => pickedIds,
    holdsFocus: () => element.current?.contains(document.activeElement) ?? false,
  });
  const query = useStore(search, (state) => state.query);
  const isShown = useStore(search, pickListShown);

  return (
    <>
      <ChipsInput
        {...box}
        ref={element}
        data-opens-list
        value={query}
        onValueChange={search.type}
        addOnEnter={false}
        onPointerDownCapture={(event) => {
          onPointerDownCapture?.(event);
          presses.pressed();
          // The input keeps the focus after a pick or Escape, so no focus event would open the list again.
          if (event.target instanceof HTMLInputElement && event.target === document.activeElement)
            search.listNow();
        }}
        onMouseDown={(event) => {
          onMouseDown?.(event);
          // A press beside the text would move the focus to the cell or dialog around the input, and clear
          // the typed text.
          const isBesideText = event.target instanceof Element && !event.target.closest('input, button');
          if (isBesideText && event.currentTarget.contains(document.activeElement)) event.preventDefault();
        }}
        onFocus={(event) => {
          onFocus?.(event);
          // Only the text input opens the list. A chip also gets the focus, for example when the row that it opened is
          // closed.
          const isTextBox = event.target instanceof HTMLInputElement;
          if (isTextBox && !event.currentTarget.contains(event.relatedTarget)) search.listNow();
        }}
        onBlur={(event) => {
          onBlur?.(event);
          // Text that was not picked from the list would look like a value. It stays if another window takes
          // the focus, because the person will return.
          if (document.hasFocus() && !event.currentTarget.contains(event.relatedTarget)) search.clear();
        }}
      />
      {isShown && (
        <PickList
          search={search}
          box={element}
          presses={presses}
          renderOption={renderOption}
          isOptionDisabled={isOptionDisabled}
          none={none}
          onPick={onPick}
        />
      )}
    </>
  );
}
