import type { AddressPick } from '@velmora/core/table-view/address-ports';
import type { TableView } from '@velmora/core/table-view/table-view';
import type { TableViewKind } from '@velmora/core/table-view/view-list-paths';
import { useViewMakeFlow } from '@velmora/hooks/table-view/making/use-view-make-flow';
import type { ViewMakeFlow } from '@velmora/hooks/table-view/making/view-make-flow';
import type { ViewMaking } from '@velmora/hooks/table-view/making/view-making';
import type { OpenBoxes } from '@velmora/hooks/table-view/open-boxes';
import type { RowBox } from '@velmora/hooks/table-view/row-box';
import { useLayoutEffect } from 'react';
import type { StoreApi } from 'zustand/vanilla';
import { usePageAddress, type PageAddressAnswer } from './use-page-address';
import { useViewMaking } from './use-view-making';
import { useViewSettingBox, type ViewSettingBox } from './use-view-setting-box';

interface ViewPageStores {
  addressPick: AddressPick;
  rowBox: Pick<RowBox, 'addressRow'>;
  openBoxes: StoreApi<OpenBoxes>;
}

/** The dialogs of 新增看板, 新增行事曆 or 新增資料集, and the callback for the created view. */
export interface NewView<Kind extends TableViewKind> {
  making: ViewMaking;
  flow: ViewMakeFlow<Kind>;
}

export interface ViewPage<Kind extends TableViewKind> {
  address: PageAddressAnswer;
  viewBox: ViewSettingBox<TableView<Kind>>;
  newView: NewView<Kind>;
}

/**
 * Connects a page of views with its address, and tells its stores which dialogs are open. Call it once, in the page's
 * frame. `pickAlone` shows only the view that was just created.
 */
export function useViewPage<Kind extends TableViewKind>(
  kind: Kind,
  stores: ViewPageStores,
  pickAlone: (viewId: string) => unknown,
): ViewPage<Kind> {
  const { addressPick, rowBox, openBoxes } = stores;
  const address = usePageAddress({ page: kind, pick: addressPick, row: rowBox.addressRow, openBoxes });
  const viewBox = useViewSettingBox(kind, address.homePath);
  const flow = useViewMakeFlow(kind, pickAlone);
  const making = useViewMaking();

  const isViewBoxOpen = viewBox.viewBeingEdited !== null;
  const isMaking = making.step.kind !== 'none';
  useLayoutEffect(
    () => openBoxes.setState({ viewBox: isViewBoxOpen, newViewBox: isMaking }),
    [openBoxes, isViewBoxOpen, isMaking],
  );
  return { address, viewBox, newView: { making, flow } };
}
