import { createFieldsOverNewest } from '@velmora/core/custom-table/field-editor/field-list-over-newest';
import { tableSaveErrorLine } from '@velmora/core/custom-table/table-edit/table-edit-save';
import type { CustomTable } from '@velmora/core/custom-table/table/custom-table';
import type { ViewPermissionReads } from '@velmora/core/table-view/field-permissions';
import type { TableView } from '@velmora/core/table-view/table-view';
import type { ViewBody } from '@velmora/core/table-view/view-endpoints';
import type { TableViewKind } from '@velmora/core/table-view/view-list-paths';
import type { ViewBoxRequests } from '@velmora/core/table-view/view-box-requests';
import type { SavedView } from '@velmora/core/table-view/view-requests';
import { lacksTablePermission } from '@velmora/core/table-view/table-permissions';
import { sharedInVainLine } from '@velmora/core/table-view/view-share-words';
import { viewSaveCall } from '@velmora/core/table-view/view-save-body';
import type { Holder } from '../../shared/hold-value';
import type { BoxPart } from './box-part';
import { createBoxSave, type BoxSave } from './box-save';
import type { BoxSection } from './box-section';
import { createViewBasicPart, type ViewBasicPart, type ViewPicks } from './view-basic-part';
import {
  createViewBoxBasis,
  picksContextOf,
  type ViewBoxBasis,
  type ViewBoxPage,
  type ViewPicksContext,
} from './view-box-basis';

/** The functions of the page that the settings of a view call. */
export interface ViewBoxCallbacks<Kind extends TableViewKind = TableViewKind> {
  /**
   * `openedTable` is the Source Table before the save if other tables or views may have changed too, otherwise null.
   * `rowsChanged` means that other rows or values may have to be shown.
   */
  onSaved(saved: SavedView<Kind>, openedTable: CustomTable | null, rowsChanged: boolean): void;
  /** Called instead if the dialog was closed while it created a new view. */
  onMadeAway?(made: SavedView<Kind>): void;
  onDeleted(view: TableView<Kind>): void;
  /** Called with the setting 公開分享 that the site has saved. */
  onPublished(view: TableView<Kind>): void;
  onClose(): void;
  /** Shows a message that stays after the dialog has closed. */
  tell?(words: string): void;
}

export type ViewBoxSection<Kind extends TableViewKind = TableViewKind> = BoxSection<
  ViewBoxPage<Kind>,
  ViewBody
>;

/** What the sections of the dialog are created from. */
export interface ViewBoxParts<Kind extends TableViewKind = TableViewKind> {
  basis: ViewBoxBasis<Kind>;
  basic: ViewBasicPart;
  /** Null for kinds of views that have no choices of their own in 基本設定. */
  picks: ViewPicks | null;
}

export interface ViewBoxOptions<Kind extends TableViewKind> {
  kind: Kind;
  /** Null for a new view. */
  view: TableView<Kind> | null;
  table: CustomTable;
  openTab?: string | null | undefined;
  requests: ViewBoxRequests;
  permissionReads: ViewPermissionReads;
  picks?: ((context: ViewPicksContext<Kind>) => ViewPicks | null) | undefined;
  sections(parts: ViewBoxParts<Kind>): readonly ViewBoxSection<Kind>[];
  /** Returns the current callbacks of the page. */
  page(): ViewBoxCallbacks<Kind>;
  /**
   * Whether the dialog is visible. Of the responses that arrive later, the page is only told about a new view and about
   * 公開分享.
   */
  shown: Pick<Holder<boolean>, 'read'>;
}

export interface OpenedViewBox<Kind extends TableViewKind = TableViewKind> {
  basis: ViewBoxBasis<Kind>;
  parts: ViewBoxParts<Kind>;
  sections: readonly ViewBoxSection<Kind>[];
  box: ViewBox;
}

/** Opens the settings of a view. Their state is created here, and dropped when the dialog is closed. */
export function openViewBox<Kind extends TableViewKind>(options: ViewBoxOptions<Kind>): OpenedViewBox<Kind> {
  const { kind, view, table, openTab, requests, permissionReads, page, shown } = options;
  const whileShown =
    <Args extends unknown[]>(tell: (...args: Args) => void) =>
    (...args: Args) => {
      if (shown.read()) tell(...args);
    };
  const close = whileShown(() => page().onClose());

  const basis = createViewBoxBasis({
    kind,
    view,
    table,
    openTab,
    requests,
    permissionReads,
    onDeleted: whileShown((deleted) => page().onDeleted(deleted)),
    // Also if the dialog was closed before. Otherwise the next one would call a public view private.
    onPublished: (published) => page().onPublished(published),
    close,
  });
  const picks = options.picks?.(picksContextOf(basis)) ?? null;
  const basic = createViewBasicPart({
    savedName: view?.name ?? null,
    offeredName: table.name,
    picks,
    canEdit: basis.canEdit,
    live: basis.live,
  });
  const parts = { basis, basic, picks };
  const sections = options.sections(parts);
  const box = createViewBox({
    basis,
    sections,
    onSaved(...saved) {
      if (shown.read()) page().onSaved(...saved);
      else if (!view) page().onMadeAway?.(saved[0]);
    },
    onClose: close,
    tell: (words) => page().tell?.(words),
  });
  return { basis, parts, sections, box };
}

export interface ViewBox {
  save: BoxSave;
  parts: readonly BoxPart[];
  close(): void;
}

export interface ViewBoxSource<Kind extends TableViewKind> extends Pick<
  ViewBoxCallbacks<Kind>,
  'onSaved' | 'onClose' | 'tell'
> {
  basis: ViewBoxBasis<Kind>;
  sections: readonly ViewBoxSection<Kind>[];
}

interface Sent<Kind extends TableViewKind> {
  saved: SavedView<Kind>;
  rereads: boolean;
  rowsChanged: boolean;
  isShared: boolean;
}

/** Saves the settings of a view. */
function createViewBox<Kind extends TableViewKind>({
  basis,
  sections,
  onSaved,
  onClose,
  tell,
}: ViewBoxSource<Kind>): ViewBox {
  const { kind, live, requests, permissionReads, openedView, openedTable, fields } = basis;
  const fieldsOverNewest = createFieldsOverNewest(tell);
  const parts = sections.flatMap(({ part }) => part ?? []);

  function savedWith(body: ViewBody): Promise<SavedView<Kind>> | SavedView<Kind> {
    const { view, table } = live.getState();
    const call = viewSaveCall(view, body);
    const opened = { table: openedTable, fields: fields.getState(), fieldsOverNewest };
    if (!view || call === 'make') return requests.makeView(kind, body, opened);
    if (call === 'nothing') return { view, table };
    return requests.saveView(kind, { ...opened, view: openedView ?? view }, body);
  }

  /** The site accepts a grant for somebody who has no right on the table, although it has no effect. */
  async function tellOfSharedInVain({ view, table }: SavedView<Kind>): Promise<void> {
    if (!view.permissions) return;
    const ofTable = await permissionReads.readTablePermissions(table);
    if (!ofTable) return;
    const { grants } = await permissionReads.readPermissions(view.permissions);
    const names = grants.filter((grant) => lacksTablePermission(ofTable, grant)).map(({ name }) => name);
    if (names.length > 0) tell?.(sharedInVainLine(names, table.name));
  }

  const save = createBoxSave<ViewBody, Sent<Kind>>({
    parts,
    steps: sections.flatMap(({ steps = [] }) => steps),
    assemble() {
      const body: ViewBody = {};
      for (const section of sections) section.write?.(body);
      return body;
    },
    async send(body) {
      const rereads = sections.some((section) => section.rereads?.(body));
      const rowsChanged = sections.some((section) => section.changesRows?.(body));
      return { saved: await savedWith(body), rereads, rowsChanged, isShared: body.grants !== undefined };
    },
    errorLine: (error) => tableSaveErrorLine(error, live.getState().view !== null),
    onSaved({ saved, rereads, rowsChanged, isShared }) {
      onSaved(saved, rereads ? openedTable : null, rowsChanged);
      onClose();
      // If this read fails, nothing is lost, because the notes in 權限 show the same.
      if (isShared) void tellOfSharedInVain(saved).catch(() => {});
    },
  });

  return {
    save,
    parts,
    close() {
      save.getState().cancel();
      onClose();
    },
  };
}
