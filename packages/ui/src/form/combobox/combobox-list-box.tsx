import { cn } from '@velmora/core/look/cn';
import { NO_MATCHING_OPTION } from '@velmora/core/form/option-search';
import { POPUP_CLASS } from '@velmora/core/form/popup-look';
import { loadedRead, wordsForNoRows } from '@velmora/core/async/read';
import { Popover } from 'radix-ui';
import { useRef } from 'react';
import { windowPadding } from '../../window-padding';
import { ComboboxOption } from './combobox-option';
import type { ComboboxField } from './use-combobox-field';
import { comboboxRowId } from './use-combobox-list';

/** The padding is here and not in the viewport, because a row is scrolled to by its position among the rows. */
const CONTENT_CLASS = cn(
  POPUP_CLASS,
  'flex max-h-none max-w-[min(28rem,var(--radix-popover-content-available-width))] flex-col py-1',
);
const LIST_WIDTH_CLASS = 'min-w-(--radix-popover-trigger-width)';
/** Absolutely positioned rows do not give the popup a width. */
const VIRTUAL_LIST_WIDTH_CLASS = 'min-w-[max(var(--radix-popover-trigger-width),16rem)]';
/**
 * The fallback is the height of the window, because the list scrolls to its row before Radix has measured the available
 * space.
 */
const VIEWPORT_CLASS =
  'max-h-[min(16rem,calc(var(--radix-popover-content-available-height,100vh)-0.75rem))] overflow-x-hidden overflow-y-auto';

export interface ComboboxListBoxProps {
  field: ComboboxField;
  multiselectable?: boolean;
  emptyText?: string;
  /** The `data-test` value of the message in an empty list. */
  emptyTestId?: string;
}

/** The open list below a search input. The focus stays in the input. */
export function ComboboxListBox({
  field: { id, element, shown, list, box, isPicked, onPick },
  multiselectable = false,
  emptyText,
  emptyTestId,
}: ComboboxListBoxProps) {
  const popup = useRef<HTMLDivElement>(null);
  const { start, end } = list.rows;
  const rows = shown.slice(start, end).map((option, at) => {
    const index = start + at;
    return (
      <ComboboxOption
        key={`${typeof option.value} ${option.value}`}
        option={option}
        id={comboboxRowId(id, index)}
        highlighted={index === list.highlightedIndex}
        selected={isPicked(option)}
        onPick={onPick}
        onHover={list.hover}
        {...(list.isVirtual && {
          className: 'absolute left-0',
          style: { top: index * list.rowHeight },
        })}
      />
    );
  });

  return (
    <Popover.Portal>
      <Popover.Content
        ref={popup}
        role={undefined}
        side="bottom"
        align="start"
        sideOffset={4}
        collisionPadding={windowPadding()}
        className={cn(CONTENT_CLASS, list.isVirtual ? VIRTUAL_LIST_WIDTH_CLASS : LIST_WIDTH_CLASS)}
        onOpenAutoFocus={(event) => event.preventDefault()}
        onCloseAutoFocus={(event) => event.preventDefault()}
        onMouseDown={box.onListPress}
        onFocus={box.onListFocus}
        onInteractOutside={(event) => {
          const pressed = event.target as Node;
          // The list returns its focus to the text input at once, which Radix treats as a focus outside of the list.
          if (popup.current?.contains(pressed)) event.preventDefault();
          // If the pressed element is already removed, it was a × button of this field. Any other press outside has
          // already moved the focus, which closes the list.
          if (element?.contains(pressed) || !pressed.isConnected) event.preventDefault();
        }}
      >
        {/* This is outside of the list, which may only contain options. Screen readers read it when it appears. */}
        <div role="status">
          {shown.length === 0 && (
            <div data-test={emptyTestId} className="px-2.5 py-1.5 text-sm text-muted">
              {emptyText ?? wordsForNoRows(loadedRead(shown), NO_MATCHING_OPTION)}
            </div>
          )}
        </div>
        <div
          id={id}
          role="listbox"
          // Otherwise Tab would stop at a list that scrolls.
          tabIndex={-1}
          aria-label="選項"
          aria-multiselectable={multiselectable || undefined}
          ref={list.setViewport}
          onScroll={list.onScroll}
          className={VIEWPORT_CLASS}
        >
          {list.isVirtual ? (
            <div role="presentation" className="relative" style={{ height: shown.length * list.rowHeight }}>
              {rows}
            </div>
          ) : (
            rows
          )}
        </div>
      </Popover.Content>
    </Popover.Portal>
  );
}
