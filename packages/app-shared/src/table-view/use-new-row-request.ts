/*
 * Connects the menu's request for a new row to a page. The menu calls `ask`, and `settle` runs
 * again whenever something that held the request back may have changed.
 */
import { showsPageAlone } from '@velmora/core/table-view/page-path';
import type { TableViewKind } from '@velmora/core/table-view/view-list-paths';
import { useIsMounted } from '@velmora/hooks/shared/use-is-mounted';
import { useValueFromStores } from '@velmora/hooks/shared/use-value-from-stores';
import {
  createNewRowRequestOn,
  isPageCovered,
  type NewRowPage,
} from '@velmora/hooks/table-view/new-row-request';
import { useEffect, useState } from 'react';
import { useNewItemRequest } from '../address/use-new-item-request';
import { useRefusalToast } from '../toast/use-refusal-toast';
import type { PageAddressAnswer } from './use-page-address';

/** Handles 新增…資料 in the program's menu. The request waits until the page is ready and no dialog is open. */
export function useNewRowRequest(
  kind: TableViewKind,
  page: NewRowPage,
  { settling, settlingNow }: Pick<PageAddressAnswer, 'settling' | 'settlingNow'>,
): void {
  const warn = useRefusalToast();
  const isMounted = useIsMounted();
  // Created once, from the `page` of the first render. `settling` is a function so that it gives
  // the value at the time of the call, and it also counts a page that is not mounted as settling.
  const [request] = useState(() =>
    createNewRowRequestOn(page, { settling: () => !isMounted() || settlingNow(), warn }),
  );
  const { ask, settle } = request.getState();
  useNewItemRequest(
    (path) => showsPageAlone(kind, path),
    true,
    () => {
      ask();
      return true;
    },
  );
  const { asking } = page.newRowFromMenu;
  const isCovered = useValueFromStores([page.rowBox.store, page.openBoxes, ...(asking ? [asking] : [])], () =>
    isPageCovered(page),
  );
  // `settling` and `isCovered` are only triggers here: `settle` takes no arguments.
  useEffect(settle, [settle, settling, isCovered]);
}
