import type { TableView } from '@velmora/core/table-view/table-view';
import type { TableViewKind } from '@velmora/core/table-view/view-list-paths';
import { viewSettingPath } from '@velmora/core/table-view/view-setting-path';
import { useAddressWriter } from '../address/use-address-writer';
import { useOpenedItem } from './use-opened-item';

export interface ViewSettingBoxInput<View extends Pick<TableView, 'id'>> {
  page: TableViewKind;
  /** The view and tab in the address, if it is the address of a view's settings. */
  addressed: { viewId: string; tab: string | null } | null;
  /** The listed views of this kind. */
  views: readonly View[];
  /** True once the views and the tables are read. */
  ready: boolean;
  /** Returns the address of the page with its current view. */
  homePath(): string;
}

export interface ViewSettingBox<View> {
  /** The view whose settings are open. */
  viewBeingEdited: View | null;
  openTab: string | null;
  open(view: Pick<TableView, 'id'>): void;
  close(): void;
}

/** Connects the settings of a view with the page's address, which alone decides whether they are open. */
export function useViewSettingBox<View extends Pick<TableView, 'id'>>({
  page,
  addressed,
  views,
  ready,
  homePath,
}: ViewSettingBoxInput<View>): ViewSettingBox<View> {
  const writer = useAddressWriter();
  const named = ready && addressed ? views.find(({ id }) => id === addressed.viewId) : undefined;
  const viewBeingEdited = useOpenedItem(named ?? null, addressed?.viewId ?? null);
  return {
    viewBeingEdited,
    openTab: addressed?.tab ?? null,
    open: ({ id }) => writer.write(viewSettingPath(page, id), { replace: false }),
    close: () => writer.write(homePath(), { replace: false }),
  };
}
