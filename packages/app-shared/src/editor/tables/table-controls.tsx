/*
 * Draws the buttons that add, delete and merge parts of the table around the caret.
 * `TableControls` decides whether they are drawn, `Buttons` gets the coordinates from `usePlace`,
 * and `TableButton` puts one button at its point. A click runs a table command on the editor. If
 * that changes the document, the `update` event of the editor makes `usePlace` measure again, so
 * the buttons follow the table without a further call.
 */
import type { Editor } from '@tiptap/core';
import { cn } from '@velmora/core/look/cn';
import type { IconName } from '@velmora/core/look/icons';
import {
  addColumnEnd,
  addRowEnd,
  runTableCommand,
  tableControlsPlace,
  type TableControlsPlace,
} from '@velmora/editor/content-editor/table-commands';
import { Icon } from '@velmora/ui/button/icon';
import { Tooltip } from '@velmora/ui/tooltip/tooltip';
import { useEffect, useState, type ReactNode } from 'react';
import { shallow } from 'zustand/shallow';
import { keepFocus } from '../keep-focus';
import { useEditorValue } from '../use-editor-value';

const ADD_CLASS = 'size-6 border border-edge bg-surface-2 hover:border-primary hover:text-primary-ink';
/**
 * The shift by half of the button's height makes `colTop` its vertical middle, while `colLeft`
 * stays its left edge. The class for rows does the same sideways, and the delete buttons are
 * centred on their point in both directions.
 */
const ADD_COLUMN_CLASS = cn(ADD_CLASS, '-translate-y-1/2');
const ADD_ROW_CLASS = cn(ADD_CLASS, '-translate-x-1/2');
const DELETE_TABLE_CLASS = 'size-5 -translate-1/2 hover:bg-danger-wash hover:text-danger-ink';
const DELETE_LINE_CLASS = cn(DELETE_TABLE_CLASS, 'bg-surface-3');
const MERGE_CLASS =
  'h-6 -translate-x-1/2 gap-1 border border-edge bg-surface-2 px-2 text-xs whitespace-nowrap text-ink shadow-sm hover:border-primary hover:text-primary-ink';

export interface TableControlsProps {
  editor: Editor;
  root: HTMLElement | null;
  editable: boolean;
}

/** The buttons around the table that contains the caret. */
export function TableControls({ editor, root, editable }: TableControlsProps) {
  const isInTable = useEditorValue(editor, () => editor.isActive('table'));
  return editable && root && isInTable && <Buttons editor={editor} root={root} />;
}

/** This is a separate component, so that nothing is measured while the caret is outside of a table. */
function Buttons({ editor, root }: { editor: Editor; root: HTMLElement }) {
  const place = usePlace(editor, root);
  // The state starts as null and is filled by the first measurement, so there is nothing to draw
  // before that.
  if (!place) return null;
  return (
    <>
      <TableButton
        label="新增欄"
        icon="plus"
        look={ADD_COLUMN_CLASS}
        at={[place.colLeft, place.colTop]}
        onClick={() => addColumnEnd(editor)}
      />
      <TableButton
        label="新增列"
        icon="plus"
        look={ADD_ROW_CLASS}
        at={[place.rowLeft, place.rowTop]}
        onClick={() => addRowEnd(editor)}
      />
      <TableButton
        label="刪除這一欄"
        icon="x"
        look={DELETE_LINE_CLASS}
        at={[place.delColLeft, place.delColTop]}
        onClick={() => runTableCommand(editor, 'deleteColumn')}
      />
      <TableButton
        label="刪除這一列"
        icon="x"
        look={DELETE_LINE_CLASS}
        at={[place.delRowLeft, place.delRowTop]}
        onClick={() => runTableCommand(editor, 'deleteRow')}
      />
      <TableButton
        label="刪除整個表格"
        icon="trash"
        look={DELETE_TABLE_CLASS}
        at={[place.delLeft, place.delTop]}
        onClick={() => runTableCommand(editor, 'deleteTable')}
      />
      {place.mergeVisible && (
        <TableButton
          label="合併儲存格"
          icon="merge"
          look={MERGE_CLASS}
          at={[place.mergeLeft, place.mergeTop]}
          onClick={() => runTableCommand(editor, 'mergeCells')}
        >
          合併
        </TableButton>
      )}
    </>
  );
}

interface TableButtonProps {
  label: string;
  icon: IconName;
  look: string;
  at: [left: number, top: number];
  onClick(): void;
  children?: ReactNode;
}

/**
 * `at` is in pixels from the nearest positioned ancestor. `keepFocus` is bound to the mouse-down
 * event, because the browser moves the focus then, before the click arrives.
 */
function TableButton({ label, icon, look, at: [left, top], onClick, children }: TableButtonProps) {
  return (
    <Tooltip content={label}>
      <button
        type="button"
        aria-label={label}
        className={cn(
          'absolute z-10 flex cursor-pointer items-center justify-center rounded-md text-sm text-muted transition-colors',
          look,
        )}
        style={{ left, top }}
        onMouseDown={keepFocus}
        onClick={onClick}
      >
        <Icon name={icon} />
        {children}
      </button>
    </Tooltip>
  );
}

function usePlace(editor: Editor, root: HTMLElement): TableControlsPlace | null {
  const [place, setPlace] = useState<TableControlsPlace | null>(null);
  useEffect(() => {
    const measure = () => {
      const next = tableControlsPlace(editor, root);
      // The held object is kept if its fields are equal to the new ones. React then skips the
      // render, which matters because scrolling calls this very often.
      setPlace((held) => (shallow(held, next) ? held : next));
    };
    // This also reports the first size, and each change when a side panel or a loading picture moves the table.
    const sizes = new ResizeObserver(measure);
    sizes.observe(root);
    // Scroll events do not bubble. Listening in the capture phase also reports the scrolling of
    // containers inside the page, not just that of the window.
    window.addEventListener('scroll', measure, true);
    editor.on('update', measure).on('selectionUpdate', measure);
    return () => {
      // All listeners are removed with the same `measure` function, and the scroll listener with
      // the same capture flag, because the browser would not find it otherwise.
      sizes.disconnect();
      window.removeEventListener('scroll', measure, true);
      editor.off('update', measure).off('selectionUpdate', measure);
    };
  }, [editor, root]);
  return place;
}
