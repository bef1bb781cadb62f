/*
 * Draws one page of a flat section as a row with a title button and, where they apply, buttons to
 * restore it or delete it for good. The row follows the store of the open page to highlight
 * itself, and a press on the title selects the page in that same store. The other two actions are
 * passed in by the section.
 */
import { cn } from '@velmora/core/look/cn';
import { shownPageTitle } from '@velmora/core/document/page-title';
import type { FlatPageRow } from '@velmora/core/document/tree/page-rows';
import type { OpenPageStore } from '@velmora/hooks/document/open-page/open-page-store';
import { Icon } from '@velmora/ui/button/icon';
import { IconButton } from '@velmora/ui/button/icon-button';
import { memo } from 'react';
import { useStore } from 'zustand';
import { ROW_ACTION_CLASS, ROW_ICON_CLASS, ROW_TITLE_CLASS, rowClass } from './row-look';

/**
 * A handler that is left out also leaves out its button, so the section decides by kind what a row
 * offers.
 */
export interface FlatRowActions {
  onRestore?: (row: FlatPageRow) => void;
  onForceDelete?: (row: FlatPageRow) => void;
}

export interface SidebarFlatRowProps extends FlatRowActions {
  row: FlatPageRow;
  /**
   * If false, the title button is disabled, but the action buttons still work.
   */
  openable: boolean;
  openPage: OpenPageStore;
  /** Whether the person may manage the page. */
  mayAct: boolean;
}

export const SidebarFlatRow = memo(function SidebarFlatRow({
  row,
  openable,
  openPage,
  mayAct,
  onRestore,
  onForceDelete,
}: SidebarFlatRowProps) {
  // The selector returns a boolean, so when another page is opened, only the rows whose highlight
  // changes are rendered again.
  const isOpen = useStore(openPage, ({ selectedId }) => selectedId === row.id);
  return (
    <li data-test="sidebar-flat-row" data-page-id={row.id} data-row-id={row.id} className={rowClass(isOpen)}>
      <button
        type="button"
        disabled={!openable}
        aria-current={isOpen ? 'page' : undefined}
        onClick={() => openPage.getState().select(row.id)}
        className={cn(ROW_TITLE_CLASS, 'flex items-center gap-1.5 pl-1')}
      >
        <Icon name="page" className={ROW_ICON_CLASS} />
        <span className="truncate">{shownPageTitle(row.title)}</span>
      </button>
      {mayAct && onRestore && (
        <IconButton label="還原" data-tip="還原" className={ROW_ACTION_CLASS} onClick={() => onRestore(row)}>
          <Icon name="restore" />
        </IconButton>
      )}
      {mayAct && onForceDelete && (
        <IconButton
          label="永久刪除"
          data-tip="永久刪除"
          tone="danger"
          className={ROW_ACTION_CLASS}
          onClick={() => onForceDelete(row)}
        >
          <Icon name="trash" />
        </IconButton>
      )}
    </li>
  );
});
