/*
 * Builds the state of the dialog that creates a table: its input parts, and a save that sends the
 * assembled table and hands the result to the page. `openNewTableBox` looks up the page's
 * callbacks at each call, so it works without React. The hook keeps one opening per mounted
 * component, and gives it the latest callbacks and a flag that tells whether the dialog is still
 * mounted.
 */
import { tableSaveErrorLine } from '@velmora/core/custom-table/table-edit/table-edit-save';
import type { NewTable } from '@velmora/core/table-view/making/new-table';
import type { TableViewKind } from '@velmora/core/table-view/view-list-paths';
import type { SavedView } from '@velmora/core/table-view/view-requests';
import { useLayoutEffect, useState } from 'react';
import { holdValue } from '../../shared/hold-value';
import { useLatest } from '../../shared/use-latest';
import { createBoxSave, type BoxSave } from '../settings-box/box-save';
import { createNewTableParts, type NewTableParts, type NewTablePartsSource } from './new-table-parts';

export interface NewTableBoxCallbacks<Kind extends TableViewKind = TableViewKind> {
  send(table: NewTable): Promise<SavedView<Kind>>;
  onSaved(made: SavedView<Kind>): unknown;
  /** Called if the dialog was removed before the table was created. */
  onSavedAway(made: SavedView<Kind>): unknown;
  onClose(): void;
}

export interface NewTableBoxOpening {
  parts: NewTableParts;
  save: BoxSave;
  close(): void;
}

export interface NewTableBoxSource<Kind extends TableViewKind> extends NewTablePartsSource {
  page(): NewTableBoxCallbacks<Kind>;
  /** Whether the dialog is visible. */
  isShown(): boolean;
}

/** The state of the dialog 新增資料表. */
export function openNewTableBox<Kind extends TableViewKind>({
  page,
  isShown,
  ...source
}: NewTableBoxSource<Kind>): NewTableBoxOpening {
  const parts = createNewTableParts(source);
  const save = createBoxSave<NewTable, SavedView<Kind>>({
    parts: parts.parts,
    steps: [],
    assemble: parts.assemble,
    send: (table) => page().send(table),
    errorLine: (error) => tableSaveErrorLine(error, false),
    onSaved(made) {
      // After the dialog was removed, the result goes to `onSavedAway` alone, and `onClose` is not
      // called for a dialog that is already gone.
      if (!isShown()) return void page().onSavedAway(made);
      page().onSaved(made);
      page().onClose();
    },
  });
  return {
    parts,
    save,
    close: () => page().onClose(),
  };
}

/** Later changes of `seed` and `requires` are ignored. */
export function useNewTableBoxOpening<Kind extends TableViewKind>(
  props: NewTablePartsSource & NewTableBoxCallbacks<Kind>,
): NewTableBoxOpening {
  const latest = useLatest<NewTableBoxCallbacks<Kind>>(props);
  const [{ shown, opening }] = useState(() => {
    const { seed, requires } = props;
    const shown = holdValue(false);
    return { shown, opening: openNewTableBox({ seed, requires, page: latest.read, isShown: shown.read }) };
  });
  // Set in an effect rather than at creation, so that the flag is true again if React runs the
  // cleanup and the effect once more for the same component, as strict mode does.
  useLayoutEffect(() => {
    shown.set(true);
    return () => shown.set(false);
  }, [shown]);
  return opening;
}
