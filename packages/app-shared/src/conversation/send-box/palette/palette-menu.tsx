/*
 * Draws the matches it is given as a listbox beside the trigger character. It keeps no state: the
 * matches and the highlighted index come in as props, and pointer moves and clicks only call back.
 * After each render it measures the trigger and itself, then writes its position as inline styles.
 * The option ids come from one function, so that the text area can name the highlighted row while
 * it keeps the focus.
 */
import { cn } from '@velmora/core/look/cn';
import type { PaletteCollection } from '@velmora/core/conversation/palette-collection';
import { POPUP_CLASS, POPUP_ROW_CLASS } from '@velmora/core/form/popup-look';
import { rowKeys } from '@velmora/core/form/row-keys';
import { loadedRead, wordsForNoRows } from '@velmora/core/async/read';
import { toVisibleText } from '@velmora/core/text/visible-text';
import { registerMenu } from '@velmora/core/web/keyboard/page-keys';
import { placeBeside } from '@velmora/core/web/place-floating';
import { titleBarHeight } from '@velmora/core/web/title-bar-height';
import { useLayoutEffect, useRef } from 'react';
import { characterBoxOf } from '@velmora/core/web/character-box-of';

export interface PaletteMenuProps {
  id: string;
  textArea: HTMLTextAreaElement;
  /** The index of the trigger character in the text. */
  start: number;
  palette: PaletteCollection;
  matches: readonly unknown[];
  /**
   * It is -1 if nothing is highlighted. Then no row is marked or scrolled to.
   */
  highlighted: number;
  onHighlight(index: number): void;
  onPick(item: unknown): void;
  onClose(): void;
}

/** The menu above a typed `/` or `@`. Its parent must be positioned. The focus stays in the text area. */
export function PaletteMenu(props: PaletteMenuProps) {
  const { id, textArea, start, palette, matches, highlighted, onHighlight, onPick, onClose } = props;
  const menu = useRef<HTMLDivElement>(null);
  const keys = rowKeys(matches.map((item) => palette.labelOf(item)));

  useLayoutEffect(() => registerMenu(menu.current), []);
  // Without a dependency list this runs after each render, because new matches can change the
  // height of the menu, and typing can move the trigger. A layout effect runs before the paint, so
  // the menu is not seen in its old place.
  useLayoutEffect(() => {
    if (!menu.current) return;
    place(menu.current, characterBoxOf(textArea, start));
  });
  useLayoutEffect(() => {
    menu.current?.children[highlighted]?.scrollIntoView({ block: 'nearest' });
  }, [highlighted, matches]);

  return (
    <div
      ref={menu}
      id={id}
      role="listbox"
      aria-label="建議"
      tabIndex={-1}
      onMouseDown={(event) => event.preventDefault()}
      className={cn(POPUP_CLASS, 'absolute max-h-50 w-72 max-w-full overflow-y-auto')}
    >
      {matches.map((item, index) => (
        <div
          key={keys[index]}
          id={paletteOptionId(id, index)}
          role="option"
          aria-selected={index === highlighted}
          data-highlighted={index === highlighted ? '' : undefined}
          onPointerMove={() => onHighlight(index)}
          onClick={() => onPick(item)}
          className={cn(POPUP_ROW_CLASS, 'flex-col items-stretch gap-0')}
        >
          <span className="truncate">{toVisibleText(palette.labelOf(item))}</span>
          <span className="truncate text-xs text-muted">{toVisibleText(palette.detailOf?.(item) ?? '')}</span>
        </div>
      ))}
      {matches.length === 0 && (
        <div
          role="option"
          aria-selected={false}
          onClick={() => onClose()}
          className={cn(POPUP_ROW_CLASS, 'cursor-default text-muted')}
        >
          {wordsForNoRows(loadedRead(matches), palette.noMatch)}
        </div>
      )}
    </div>
  );
}

/**
 * The text area uses the same id for `aria-activedescendant`, so both sides must build it here.
 */
export const paletteOptionId = (menuId: string, index: number) => `${menuId}-${index}`;

function place(menu: HTMLElement, trigger: DOMRect): void {
  const frame = menu.offsetParent?.getBoundingClientRect();
  if (!frame) return;
  const { x, y } = placeBeside(trigger, menu.getBoundingClientRect(), 'top-start', {
    left: frame.left,
    right: frame.right,
    top: titleBarHeight(),
    bottom: document.documentElement.clientHeight,
  });
  // The position is in window coordinates, but an absolute element counts from its parent: x 340
  // in a frame at 300 gives 40px.
  menu.style.left = `${x - frame.left}px`;
  menu.style.top = `${y - frame.top}px`;
}
