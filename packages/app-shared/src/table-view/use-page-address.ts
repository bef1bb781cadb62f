import type { AddressPick, AddressRow } from '@velmora/core/table-view/address-ports';
import { readPagePath } from '@velmora/core/table-view/page-path';
import type { TableViewKind } from '@velmora/core/table-view/view-list-paths';
import { VIEW_WORDS, viewNotFoundLine } from '@velmora/core/table-view/view-words';
import { useLocalMemory } from '@velmora/hooks/platform/platform-context';
import { createPageAddressFlow } from '@velmora/hooks/table-view/page-address-flow';
import { useAppLeaving } from '@velmora/hooks/shared/app-leaving-context';
import { useEffect, useLayoutEffect, useState } from 'react';
import { useLocation } from 'react-router';
import { useStore } from 'zustand';
import { useAddressMoves, useAddressWriter } from '../address/use-address-writer';
import { useRefusalToast } from '../toast/use-refusal-toast';

export interface PageAddressInput {
  page: TableViewKind;
  /** This and `row` are made once for each visit: only those of the first draw count. */
  pick: AddressPick;
  row: AddressRow;
  /** False while a box stands over the page. */
  untouched?(): boolean;
}

export interface PageAddressAnswer {
  /** The address, or the last visit, still decides which views the page opens on. */
  settling: boolean;
  /** `settling` at the moment of the call. */
  settlingNow(): boolean;
  /** The page's own address for the view on screen, without a row. */
  homePath(): string;
}

/** Ties the picked views and the open row of a page of views to its address. Called once by the page's frame. */
export function usePageAddress({ page, pick, row, untouched }: PageAddressInput): PageAddressAnswer {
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
      untouched,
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
    // The address of the first draw may already have been left.
    followAddress();
    return flow.start();
  }, [flow, followAddress]);
  useLayoutEffect(() => {
    if (leaving) flow.leave();
  }, [flow, leaving]);

  const settling = useStore(flow.store, (state) => state.settling);
  return { settling, settlingNow, homePath: flow.homePath };
}
