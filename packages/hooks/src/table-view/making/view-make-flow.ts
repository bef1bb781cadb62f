import type { CustomTable } from '@velmora/core/custom-table/table/custom-table';
import type { HttpClient } from '@velmora/core/http/http-client';
import { mayHaveBeenDone } from '@velmora/core/http/request-failures';
import { makeViewFromTemplate, makeViewWithTable } from '@velmora/core/table-view/make-view';
import type { NewTable } from '@velmora/core/table-view/making/new-table';
import type { TableView } from '@velmora/core/table-view/table-view';
import type { ViewTemplateStart } from '@velmora/core/table-view/view-endpoints';
import type { TableViewKind } from '@velmora/core/table-view/view-list-paths';
import type { SavedView } from '@velmora/core/table-view/view-requests';
import { readQuietly } from '../read-quietly';

/** What a page with views must provide for creating them. */
export interface ViewMakeParts<Kind extends TableViewKind = TableViewKind> {
  kind: Kind;
  http: HttpClient;
  reloadTables(): Promise<unknown>;
  reloadViews(): Promise<unknown>;
  /** Replaces the table in the list. */
  putTable(table: CustomTable): void;
  addTable(table: CustomTable): void;
  /** Adds the view to the list if it is missing. */
  addView(view: TableView<Kind>): void;
  /** Shows only this view. */
  pickAlone(viewId: string): unknown;
}

export interface ViewMakeFlow<Kind extends TableViewKind = TableViewKind> {
  makeWithNewTable(table: NewTable): Promise<SavedView<Kind>>;
  makeFromTemplate(start: ViewTemplateStart): Promise<SavedView<Kind>>;
  /** Adds a new table and its view to those of the page, and shows the view. */
  takeMadeTable(made: SavedView<Kind>): void;
  /** Adds a new table and its view to those of the page, but does not show the view. For a dialog that was removed. */
  listMadeTable(made: SavedView<Kind>): void;

  /**
   * Adds a new view to those of the page, and shows it. `openedTable` is the table before the view was created, if that
   * has changed the table too.
   */
  takeMadeView(made: SavedView<Kind>, openedTable: CustomTable | null): void;
  /** Adds a new view to those of the page, but does not show it. For a dialog that was closed before. */
  listMadeView(made: SavedView<Kind>): void;
}

/** The functions with which a page creates a view and adds it to its own. They have no state. */
export function createViewMakeFlow<Kind extends TableViewKind>(
  page: ViewMakeParts<Kind>,
): ViewMakeFlow<Kind> {
  /**
   * Adds the view and its table to those of the page at once. Reading them all again in the background only moves the
   * view to its right position.
   */
  function list(
    { view, table }: SavedView<Kind>,
    put: 'addTable' | 'putTable',
    reads: (() => Promise<unknown>)[],
  ): void {
    const show = () => {
      page.addView(view);
      page[put](table);
    };
    show();
    // A read that was already running may not contain the view, so it is added again afterwards.
    void Promise.all(reads.map(readQuietly)).then(show);
  }
  const listMadeTable = (made: SavedView<Kind>) => list(made, 'addTable', [() => page.reloadViews()]);

  /**
   * If only the response was lost, the site has created the view. The lists are read again, so that it is shown even if
   * the person does not try again.
   */
  async function rereadIfUnsure(request: Promise<SavedView<Kind>>): Promise<SavedView<Kind>> {
    try {
      return await request;
    } catch (error) {
      if (mayHaveBeenDone(error)) {
        void readQuietly(() => page.reloadTables());
        void readQuietly(() => page.reloadViews());
      }
      throw error;
    }
  }

  return {
    makeWithNewTable: (table) => rereadIfUnsure(makeViewWithTable(page.http, page.kind, table)),
    makeFromTemplate: (start) => rereadIfUnsure(makeViewFromTemplate(page.http, page.kind, start)),
    takeMadeTable(made) {
      listMadeTable(made);
      page.pickAlone(made.view.id);
    },
    listMadeTable,

    takeMadeView(made, openedTable) {
      const readsTables = openedTable ? [() => page.reloadTables()] : [];
      list(made, 'putTable', [() => page.reloadViews(), ...readsTables]);
      page.pickAlone(made.view.id);
    },
    listMadeView: (made) => list(made, 'putTable', [() => page.reloadViews(), () => page.reloadTables()]),
  };
}
