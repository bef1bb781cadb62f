/*
 * Mounts the dialogs that a page of views opens over its content: a row, the settings of a view,
 * the making of a new view and, if the page has a store for it, a trashed row. State stays in the
 * stores and page object passed in, and this component hands each dialog its share. The same
 * stores and the page's address also go to the hook for new-row requests.
 */
import type { TableViewKind } from '@velmora/core/table-view/view-list-paths';
import type { TrashedRowBoxStore } from '@velmora/hooks/custom-data/trashed-row-box';
import type { NewRowPage } from '@velmora/hooks/table-view/new-row-request';
import type { RowBox } from '@velmora/hooks/table-view/row-box';
import type { RowsPage } from '@velmora/hooks/table-view/rows-page';
import { useLateDialog } from '@velmora/shell/frame/late-part/use-late-part';
import type { ComponentType } from 'react';
import { useStore } from 'zustand';
import { OpenTrashedRow } from '../custom-data-modal/dialogs/trashed-row-box';
import { PageRowModal } from './page-row-modal';
import { useNewRowRequest } from './use-new-row-request';
import type { NewView, ViewPage } from './use-view-page';
import { ViewBoxHost, type ViewBoxHostProps } from './view-box/view-box-host';

interface PageDialogsProps<Kind extends TableViewKind> extends Pick<
  ViewBoxHostProps<Kind>,
  'kind' | 'onSaved' | 'onDeleted'
> {
  /**
   * `rowBox` is left out of NewRowPage and added again with `Kind`, which ties its type to the
   * kind of the page. Without a `trashedBox`, no dialog for trashed rows is mounted.
   */
  stores: Omit<NewRowPage, 'rowBox'> &
    Pick<RowsPage, 'importCount'> & { rowBox: RowBox<Kind>; trashedBox?: TrashedRowBoxStore };
  page: ViewPage<Kind>;
  /** These load the kind's `ViewBox` and `ViewMaking`. They must be the same functions at each render. */
  loadViewBox: ViewBoxHostProps<Kind>['load'];
  loadViewMaking: () => Promise<{ default: ComponentType<NewView<Kind>> }>;
}

/** The dialogs that every page of views has. */
export function PageDialogs<Kind extends TableViewKind>({
  stores,
  page: { address, viewBox, newView },
  loadViewBox,
  loadViewMaking,
  ...view
}: PageDialogsProps<Kind>) {
  // `kind` is read from `view` and not taken out in the parameters, so that it is still among the
  // props spread into ViewBoxHost.
  const { kind } = view;
  const { making } = newView;
  // Selecting just the count avoids a render when something else in that store changes.
  const importsFinished = useStore(stores.importCount, ({ count }) => count);
  // The flag is true in any step except 'none'. The result can be empty, so it is checked before
  // `late.default` is rendered.
  const late = useLateDialog(loadViewMaking, making.step.kind !== 'none', making.close);
  useNewRowRequest(kind, stores, address);
  return (
    <>
      <PageRowModal kind={kind} rowBox={stores.rowBox} />
      <ViewBoxHost {...view} box={viewBox} load={loadViewBox} importsFinished={importsFinished} />
      {late && <late.default {...newView} />}
      {stores.trashedBox && <OpenTrashedRow box={stores.trashedBox} />}
    </>
  );
}
