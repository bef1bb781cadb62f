import { cn } from '@velmora/core/look/cn';
import { blockListRowId, type BlockList } from '@velmora/editor/content-editor/block-menus/block-list';
import type { SlashItem } from '@velmora/editor/content-editor/slash-items';
import { Icon } from '@velmora/ui/button/icon';
import { DropdownMenu } from '@velmora/ui/menu/dropdown-menu';
import { DropdownMenuItem } from '@velmora/ui/menu/dropdown-menu-item';
import { MENU_ROW_CLASS } from '@velmora/ui/menu/dropdown-menu-look';
import { Tooltip } from '@velmora/ui/tooltip/tooltip';
import { useCallback, useRef, type MouseEvent } from 'react';

export interface SlashMenuProps extends Omit<BlockList, 'index'> {
  selectedIndex: number;
  title: string;
  /** Selectors of elements that can be pressed without closing the list. */
  inside: readonly string[];
  listId?: string;
  onOpenChange(open: boolean): void;
  /** Called to highlight the item at this index. */
  onPick(index: number): void;
  /** Called when an item is chosen. */
  onSelect(row: SlashItem): void;
  onMouseEnter?(): void;
}

/** A list of block types or actions. The focus stays in the editor, which passes on the keys. */
export function SlashMenu(props: SlashMenuProps) {
  const { items, selectedIndex, activeKey, listId, onPick, onSelect, align = 'start', ...menu } = props;
  const pointer = useRef({ x: NaN, y: NaN, picked: null as SlashItem | null });

  function pickUnderPointer({ clientX: x, clientY: y }: MouseEvent, index: number): void {
    // The browser also reports a move when scrolling by keys puts another row under a resting pointer.
    if (x === pointer.current.x && y === pointer.current.y) return;
    const isNew = index !== selectedIndex;
    pointer.current = { x, y, picked: isNew ? items[index]! : null };
    if (isNew) onPick(index);
  }

  const pickedRow = items[selectedIndex];
  const keepInView = useCallback(
    (row: HTMLElement | null) => {
      if (!row || items.length === 0) return;
      // Scrolling to the row under the pointer would move the list under the pointer.
      if (pointer.current.picked !== pickedRow) row.scrollIntoView({ block: 'nearest' });
      pointer.current.picked = null;
    },
    [items, pickedRow],
  );

  return (
    <DropdownMenu
      {...menu}
      {...(listId && { id: listId })}
      align={align}
      data-editor-slash=""
      className="max-h-[min(18rem,var(--radix-popper-available-height))] w-64 overscroll-contain data-[side=bottom]:mt-1 data-[side=top]:mb-1"
    >
      {items.length === 0 && <div className="px-3 py-1.5 text-muted">No block found</div>}
      {items.map((item, index) => (
        <DropdownMenuItem
          key={item.key}
          ref={item === pickedRow ? keepInView : undefined}
          id={listId && blockListRowId(listId, item.key)}
          data-picked={item === pickedRow || undefined}
          className={cn(
            MENU_ROW_CLASS,
            'scroll-mb-1 data-picked:bg-primary-wash',
            index === 0 && 'scroll-mt-8',
          )}
          onMouseMove={(event) => pickUnderPointer(event, index)}
          onSelect={() => onSelect(item)}
        >
          <Icon
            name={item.icon}
            className="size-8 shrink-0 rounded-md border border-line bg-surface-3 text-base"
          />
          <span className="min-w-0 grow">
            <span className="block truncate in-data-picked:text-primary-ink">{item.title}</span>
            <span className="block truncate text-xs text-muted">{item.hint}</span>
          </span>
          {item.key === activeKey && (
            <Tooltip content="目前的區塊">
              <span role="img" aria-label="目前的區塊" className="size-2 shrink-0 rounded-full bg-primary" />
            </Tooltip>
          )}
        </DropdownMenuItem>
      ))}
    </DropdownMenu>
  );
}
