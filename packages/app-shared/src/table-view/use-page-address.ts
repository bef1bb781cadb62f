import type { AddressPick, AddressRow } from '@velmora/core/table-view/address-ports';
import { readPagePath } from '@velmora/core/table-view/page-path';
import type { TableViewKind } from '@velmora/core/table-view/view-list-paths';
import { VIEW_WORDS } from '@velmora/core/table-view/view-kind-words';
import { viewNotFoundLine } from '@velmora/core/table-view/view-words';
import { useLocalMemory } from '@velmora/hooks/platform/platform-context';
import type { OpenBoxes } from '@velmora/hooks/table-view/open-boxes';
import { createPageAddressFlow } from '@velmora/hooks/table-view/page-address-flow';
import { useAppLeaving } from '@velmora/hooks/shared/app-leaving-context';
import { useEffect, useLayoutEffect, useState } from 'react';
import { useLocation } from 'react-router';
import { useStore } from 'zustand';
import type { StoreApi } from 'zustand/vanilla';
import { useAddressMoves, useAddressWriter } from '../address/use-address-writer';
import { useRefusalToast } from '../toast/use-refusal-toast';

export interface PageAddressInput {
  page: TableViewKind;
  /** These are created once for each visit. Only the values of the first render are used. */
  pick: AddressPick;
  row: AddressRow;
  openBoxes?: StoreApi<OpenBoxes>;
}

export interface PageAddressAnswer {
  /** True until the address or the last visit has decided which views are shown. */
  settling: boolean;
  /** Returns the current value of `settling`. */
  settlingNow(): boolean;
  /** Returns the address of the page with its current view, without a row. */
  homePath(): string;
}

/** Keeps the picked views and the open row of a page in step with its address. Call it once, in the page's frame. */
export function usePageAddress({ page, pick, row, openBoxes }: PageAddressInput): PageAddressAnswer {
  const writer = useAddressWriter();
  const memory = useLocalMemory();
  const { pathname } = useLocation();
  const leaving = useAppLeaving();
  const tell = useRefusalToast();
  const [{ flow, settlingNow, followAddress }] = useState(() => {
    const flow = createPageAddressFlow({
      page,
      pick,
      row,
      writer,
      memory,
      ...(openBoxes && { openBoxes }),
      opening: readPagePath(page, pathname),
      onNothingFound: () => tell(viewNotFoundLine(VIEW_WORDS[page])),
    });
    return {
      flow,
      settlingNow: () => flow.store.getState().settling,
      followAddress: () => flow.addressChanged(readPagePath(page, writer.shownPath())),
    };
  });

  useAddressMoves(followAddress);
  useEffect(() => {
    // The address may have changed since the first render.
    followAddress();
    return flow.start();
  }, [flow, followAddress]);
  useLayoutEffect(() => {
    if (leaving) flow.leave();
  }, [flow, leaving]);

  const settling = useStore(flow.store, (state) => state.settling);
  return { settling, settlingNow, homePath: flow.homePath };
}
