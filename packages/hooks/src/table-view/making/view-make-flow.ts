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
  pickedIds(): readonly string[];
  /** Shows this view and no other. */
  pickAlone(viewId: string): unknown;
}

export interface ViewMakeFlow<Kind extends TableViewKind = TableViewKind> {
  /** The tables to choose from are read, or cannot be. */
  tablesReady(): Promise<void>;

  /** `clientKey` is one for each opening of the box, so that no try makes the table twice. */
  makeWithNewTable(table: NewTable, clientKey: string): Promise<SavedView<Kind>>;
  takeMadeTable(made: SavedView<Kind>): Promise<void>;
  /** For a table whose box was taken away meanwhile. */
  listMadeTable(made: SavedView<Kind>): Promise<void>;

  makeFromTemplate(start: ViewTemplateStart): Promise<SavedView<Kind>>;
  takeMadeFromTemplate(made: SavedView<Kind>, stillOpen: () => boolean): Promise<void>;

  /** `openedOn` is the table before the make, if that changed the table too. */
  takeMadeView(made: SavedView<Kind>, openedOn: CustomTable | null): Promise<void>;
}

/** How a page of views makes one, and takes it into its lists. It holds no state. */
export function createViewMakeFlow<Kind extends TableViewKind>(
  page: ViewMakeEnvironment<Kind>,
): ViewMakeFlow<Kind> {
  /** The view stands where the site lists it, or last if the list could not be read. */
  async function listed(
    { view, table }: SavedView<Kind>,
    put: 'addTable' | 'putTable',
    reads: (() => Promise<unknown>)[],
  ): Promise<void> {
    await Promise.all(reads.map(readQuietly));
    page.addView(view);
    page[put](table);
  }
  const listMadeTable = (made: SavedView<Kind>) => listed(made, 'addTable', [() => page.reloadViews()]);

  /** A view that the person picks while the lists are read stays picked. */
  async function picked({ view }: SavedView<Kind>, listing: Promise<void>, mayPick = () => true) {
    const before = page.pickedIds().join();
    await listing;
    if (mayPick() && page.pickedIds().join() === before) page.pickAlone(view.id);
  }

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
    takeMadeTable: (made) => picked(made, listMadeTable(made)),
    listMadeTable,

    makeFromTemplate: (start) => made(makeViewFromTemplate(page.http, page.kind, start)),
    takeMadeFromTemplate: (made, stillOpen) => picked(made, listMadeTable(made), stillOpen),

    takeMadeView(made, openedOn) {
      const readsTables = openedOn ? [() => page.reloadTables()] : [];
      return picked(made, listed(made, 'putTable', [() => page.reloadViews(), ...readsTables]));
    },
  };
}
