/*
 * Draws the menu box at a fixed place in the window and turns pointer events on its rows into
 * calls of its props. It holds no state: whether the submenu is open and where the box stands come
 * from outside. The pointer's arrival on the first row opens the submenu, and its arrival on
 * either of the other two asks to close it. The `data-editor-block-menu` attribute lets outside
 * code recognise a press inside the box.
 */
import { cn } from '@velmora/core/look/cn';
import { Icon } from '@velmora/ui/button/icon';
import { MENU_BOX_CLASS, MENU_ROW_CLASS, MENU_ROW_HOVER_CLASS } from '@velmora/ui/menu/dropdown-menu-look';
import { useId, type Ref } from 'react';
import { keepFocus } from '../keep-focus';

export interface BlockActionsMenuProps {
  ref: Ref<HTMLDivElement>;
  left: number;
  top: number;
  isSubmenuOpen: boolean;
  /**
   * Gets the row itself (`currentTarget`), even if the pointer is on its icon or words. A press
   * calls it as well as hovering does.
   */
  onOpenSubmenu(row: Element): void;
  onCloseSubmenu(): void;
  /**
   * Called for the main mouse button only, so a right click neither duplicates nor deletes the
   * block.
   */
  onDuplicate(): void;
  onRemove(): void;
}

/**
 * The items of this menu act when the mouse button is pressed, and take no focus. So the editor keeps its selection of
 * the block.
 */
export function BlockActionsMenu(props: BlockActionsMenuProps) {
  const { ref, left, top, isSubmenuOpen, onOpenSubmenu, onCloseSubmenu, onDuplicate, onRemove } = props;
  const titleId = useId();
  return (
    <div
      ref={ref}
      role="menu"
      aria-labelledby={titleId}
      data-editor-block-menu=""
      className={cn(MENU_BOX_CLASS, 'pointer-events-auto fixed w-44')}
      style={{ left, top }}
      onMouseDown={keepFocus}
    >
      <div id={titleId} className="px-3 py-1 text-xs text-muted">
        操作區塊
      </div>
      <div
        role="menuitem"
        aria-haspopup="menu"
        aria-expanded={isSubmenuOpen}
        className={cn(MENU_ROW_CLASS, 'aria-expanded:bg-surface-hover', MENU_ROW_HOVER_CLASS)}
        onMouseEnter={(event) => onOpenSubmenu(event.currentTarget)}
        onMouseDown={(event) => onOpenSubmenu(event.currentTarget)}
      >
        <Icon name="swap" />
        <span className="grow">變更區塊</span>
        <Icon name="chevronRight" className="text-muted" />
      </div>
      <div
        role="menuitem"
        className={cn(MENU_ROW_CLASS, MENU_ROW_HOVER_CLASS)}
        onMouseEnter={onCloseSubmenu}
        onMouseDown={({ button }) => button === 0 && onDuplicate()}
      >
        <Icon name="copy" />
        複製
      </div>
      <div
        role="menuitem"
        className={cn(MENU_ROW_CLASS, 'text-danger-ink hover:bg-danger-wash')}
        onMouseEnter={onCloseSubmenu}
        onMouseDown={({ button }) => button === 0 && onRemove()}
      >
        <Icon name="trash" />
        刪除
      </div>
    </div>
  );
}
