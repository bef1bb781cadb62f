import type { CustomTable } from '@velmora/core/custom-table/table/custom-table';
import type { HttpClient } from '@velmora/core/http/http-client';
import { mayHaveBeenDone } from '@velmora/core/http/request-failures';
import type { NewTable } from '@velmora/core/table-view/making/new-table';
import type { TableView } from '@velmora/core/table-view/table-view';
import type { ViewTemplateStart } from '@velmora/core/table-view/view-endpoints';
import type { TableViewKind } from '@velmora/core/table-view/view-list-paths';
import { makeView, makeViewFromTemplate, type SavedView } from '@velmora/core/table-view/view-requests';
import { readQuietly } from '../read-quietly';

/** What a page of views hands the flow. */
export interface ViewMakeEnvironment<Kind extends TableViewKind = TableViewKind> {
  kind: Kind;
  http: HttpClient;
  ensureTablesLoaded(): Promise<void>;
  reloadTables(): Promise<unknown>;
  reloadViews(): Promise<unknown>;
  /** Puts a table in place of the list's copy. */
  putTable(table: CustomTable): void;
  addTable(table: CustomTable): void;
  /** Lists the view, unless it is listed. */
  addView(view: TableView<Kind>): void;
  /** Shows this view and no other. */
  pickAlone(viewId: string): unknown;
}

export interface ViewMakeFlow<Kind extends TableViewKind = TableViewKind> {
  /** The tables to choose from are read, or cannot be. */
  tablesReady(): Promise<void>;

  /** `clientKey` is one for each opening of the box, so that no try makes the table twice. */
  makeWithNewTable(table: NewTable, clientKey: string): Promise<SavedView<Kind>>;
  makeFromTemplate(start: ViewTemplateStart): Promise<SavedView<Kind>>;
  /** For a new table with its view, however it was made. */
  takeMadeTable(made: SavedView<Kind>): void;
  /** For a table whose box was taken away meanwhile. */
  listMadeTable(made: SavedView<Kind>): void;

  /** `openedOn` is the table before the make, if that changed the table too. */
  takeMadeView(made: SavedView<Kind>, openedOn: CustomTable | null): void;
}

/** How a page of views makes one, and takes it into its lists. It holds no state. */
export function createViewMakeFlow<Kind extends TableViewKind>(
  page: ViewMakeEnvironment<Kind>,
): ViewMakeFlow<Kind> {
  /** Nobody waits for the lists to be read again: that only brings the view to its place in them. */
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
    // A read that was out already may not know the view.
    void Promise.all(reads.map(readQuietly)).then(show);
  }
  const listMadeTable = (made: SavedView<Kind>) => list(made, 'addTable', [() => page.reloadViews()]);

  /**
   * If only the response was lost, the site has made the view. The lists are read again, so that it shows even if the
   * person gives up.
   */
  async function made(request: Promise<SavedView<Kind>>): Promise<SavedView<Kind>> {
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
    tablesReady: () => readQuietly(() => page.ensureTablesLoaded()),

    makeWithNewTable: (table, clientKey) =>
      made(makeView(page.http, page.kind, { new_table: table, client_key: clientKey })),
    makeFromTemplate: (start) => made(makeViewFromTemplate(page.http, page.kind, start)),
    takeMadeTable(made) {
      listMadeTable(made);
      page.pickAlone(made.view.id);
    },
    listMadeTable,

    takeMadeView(made, openedOn) {
      const readsTables = openedOn ? [() => page.reloadTables()] : [];
      list(made, 'putTable', [() => page.reloadViews(), ...readsTables]);
      page.pickAlone(made.view.id);
    },
  };
}
