/*
 * Connects the shared handling of a new-row request to the calendar's stores. The shared hook gets
 * a path test, the settling check and a way to create the request; it gives back `settle`, which
 * the effect calls, and a dialog that the caller has to render.
 */
import { useNewRowRequest } from '@velmora/app-shared/table-view/use-new-row-request';
import type { PageAddressAnswer } from '@velmora/app-shared/table-view/use-page-address';
import { showsPageAlone } from '@velmora/core/table-view/page-path';
import { createCalendarNewRowRequest } from '@velmora/hooks/calendar/calendar-new-row-request';
import type { CalendarStores } from '@velmora/hooks/calendar/calendar-stores';
import { useNewEventAsking } from '@velmora/hooks/calendar/new-event';
import { useActiveViewIds } from '@velmora/hooks/table-view/picks/view-pick-store';
import { isAnyBoxOpen } from '@velmora/hooks/table-view/open-boxes';
import { useEffect, type ReactNode } from 'react';
import { useStore } from 'zustand';

/** Handles 新增行事曆資料 in the program's menu. It waits until the page is ready and no dialog is open. */
export function useCalendarNewRowRequest(
  stores: CalendarStores,
  { settling, settlingNow }: Pick<PageAddressAnswer, 'settling' | 'settlingNow'>,
): ReactNode {
  const { settle, dialog } = useNewRowRequest({
    path: (path) => showsPageAlone('calendar', path),
    settlingNow,
    create: (page) => createCalendarNewRowRequest(stores, page),
  });

  const pickedIds = useActiveViewIds(stores.pick);
  const isRowOpen = useStore(stores.rowBox.store, ({ row }) => row !== null);
  const isAsking = useNewEventAsking(stores.newEvent);
  const isCovered = useStore(stores.openBoxes, isAnyBoxOpen);
  // The effect reads only `settle`; the other dependencies are triggers. A request that had to
  // wait gets another try when one of them changes, for example when `isRowOpen` goes from true to
  // false. Without them it could stay waiting.
  useEffect(settle, [settle, settling, pickedIds, isRowOpen, isAsking, isCovered]);
  return dialog;
}
