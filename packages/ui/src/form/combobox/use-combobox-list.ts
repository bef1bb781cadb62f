import { isVirtualList, scrollTopShowing, visibleRowRange } from '@velmora/core/form/long-list';
import { optionAfterMove, type OptionMove } from '@velmora/core/form/option-moves';
import type { PickerOption, PickerValue } from '@velmora/core/form/picker-option';
import { registerMenu } from '@velmora/core/web/keyboard/page-keys';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useLayoutEffect, useState, type UIEvent } from 'react';
import { readRootFontSize } from '../../read-root-font-size';

const ROW_HEIGHT_REM = 2;
const LIST_HEIGHT_REM = 16;
const OVERSCAN = 6;

export interface ComboboxList {
  /** Whether only the visible rows are rendered. */
  isVirtual: boolean;
  /** The rows to render, from `start` up to the one before `end`. */
  rows: { start: number; end: number };
  rowHeight: number;
  /** -1 if no visible option is highlighted. */
  highlightedIndex: number;
  highlightedIsDrawn: boolean;
  /** Whether the option was highlighted with a key or the pointer, and not by `resetTo`. */
  isHighlightedByPerson: boolean;
  /** Highlights an option without scrolling. For the pointer. */
  hover: (option: PickerOption) => void;
  move: (move: OptionMove) => void;
  /** Scrolls to the top, and then down only as far as needed to show the option. */
  resetTo: (option: PickerOption | undefined) => void;
  onScroll: (event: UIEvent<HTMLElement>) => void;
  setViewport: (viewport: HTMLElement | null) => void;
}

export function comboboxRowId(listId: string, index: number): string {
  return `${listId}-${index}`;
}

/**
 * Manages the highlighted row, and the rendered part of a long list. Whether the list counts as long depends on all
 * `options` of the field, so that a search does not change this.
 */
export function useComboboxList(
  options: readonly PickerOption[],
  shown: readonly PickerOption[],
): ComboboxList {
  const [viewport, setViewport] = useState<HTMLElement | null>(null);
  const rem = readRootFontSize();
  const [highlighted, setHighlighted] = useState<PickerValue | null>(null);
  const [isHighlightedByPerson, setIsHighlightedByPerson] = useState(false);
  const [scrollTop, setScrollTop] = useState(0);

  const isVirtual = isVirtualList(options.length);
  const rowHeight = ROW_HEIGHT_REM * rem;
  const listHeight = LIST_HEIGHT_REM * rem;
  const rows = isVirtual
    ? visibleRowRange(scrollTop, listHeight, rowHeight, shown.length, OVERSCAN)
    : { start: 0, end: shown.length };
  const highlightedIndex = shown.findIndex((option) => option.value === highlighted);

  // The viewport is mounted only after the list has opened. It is a state, so that this effect runs again and scrolls
  // it.
  useLayoutEffect(() => {
    if (viewport && viewport.scrollTop !== scrollTop) viewport.scrollTo({ top: scrollTop });
  }, [viewport, scrollTop]);

  useLayoutEffect(() => registerMenu(viewport), [viewport]);

  // The available height is known only after the list has scrolled to its row, so it scrolls again then.
  const latestIndex = useLatest(highlightedIndex);
  useLayoutEffect(() => {
    if (!viewport) return;
    const observer = new ResizeObserver(() => {
      const index = latestIndex.read();
      if (index >= 0) setScrollTop((from) => scrollTopShowing(index, rowHeight, from, viewport.clientHeight));
    });
    observer.observe(viewport);
    return () => observer.disconnect();
  }, [viewport, rowHeight, latestIndex]);

  const highlight = (option: PickerOption | undefined, from: number) => {
    if (!option) return;
    setHighlighted(option.value);
    // In a low window, the list is lower than `listHeight`.
    const viewHeight = viewport?.clientHeight || listHeight;
    setScrollTop(scrollTopShowing(shown.indexOf(option), rowHeight, from, viewHeight));
  };

  return {
    isVirtual,
    rows,
    rowHeight,
    highlightedIndex,
    highlightedIsDrawn: highlightedIndex >= rows.start && highlightedIndex < rows.end,
    isHighlightedByPerson,
    hover(option) {
      setIsHighlightedByPerson(true);
      setHighlighted(option.value);
    },
    move(move) {
      setIsHighlightedByPerson(true);
      highlight(optionAfterMove(shown, highlightedIndex, move), scrollTop);
    },
    resetTo: (option) => {
      setIsHighlightedByPerson(false);
      setHighlighted(null);
      setScrollTop(0);
      highlight(option, 0);
    },
    onScroll: (event) => setScrollTop(event.currentTarget.scrollTop),
    setViewport,
  };
}
