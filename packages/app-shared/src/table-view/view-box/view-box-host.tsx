import { useQueryClient } from '@tanstack/react-query';
import { pickedTableOf } from '@velmora/core/table-view/picked-views';
import type { TableView } from '@velmora/core/table-view/table-view';
import type { TableViewKind } from '@velmora/core/table-view/view-list-paths';
import { useTableList, useTableListTables } from '@velmora/hooks/custom-table/use-table-list';
import { putViewInList } from '@velmora/hooks/table-view/view-list';
import { useLatePart } from '@velmora/shell/frame/late-part/use-late-part';
import type { ComponentType } from 'react';
import { useOpenedItem } from '../use-opened-item';
import type { ViewSettingBox } from '../use-view-setting-box';
import type { KindViewBoxProps, ViewBoxProps } from './view-box';

export interface ViewBoxHostProps<Kind extends TableViewKind> extends Pick<
  ViewBoxProps<Kind>,
  'kind' | 'importsFinished' | 'onSaved' | 'onDeleted'
> {
  box: ViewSettingBox<TableView<Kind>>;
  /** Loads the kind's `ViewBox`. It must be the same function at each render. */
  load: () => Promise<{ default: ComponentType<KindViewBoxProps<Kind>> }>;
}

/** The settings of the view in the page's address, if it names one. Their code is loaded only when it is needed. */
export function ViewBoxHost<Kind extends TableViewKind>({
  kind,
  box,
  load,
  ...page
}: ViewBoxHostProps<Kind>) {
  const { viewBeingEdited: view, openTab, close } = box;
  const client = useQueryClient();
  const tables = useTableListTables(useTableList());
  const table = useOpenedItem(pickedTableOf(view, tables), view?.id ?? null);
  const late = useLatePart(load, view !== null, close);
  if (!late || !view || !table) return null;
  return (
    <late.default
      {...page}
      key={view.id}
      view={view}
      table={table}
      openTab={openTab}
      onPublished={({ id, is_public }) => putViewInList<TableViewKind>(client, kind, { id, is_public })}
      onClose={close}
    />
  );
}
