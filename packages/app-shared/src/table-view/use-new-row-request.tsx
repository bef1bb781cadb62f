import { useIsMounted } from '@velmora/hooks/shared/use-is-mounted';
import type { NewRowRequestState } from '@velmora/hooks/table-view/new-row-request';
import { useState, type ReactNode } from 'react';
import { useStore } from 'zustand';
import type { StoreApi } from 'zustand/vanilla';
import { useNewItemRequest } from '../address/use-new-item-request';
import { RowBeingRead } from '../custom-data-modal/row-being-read';
import { useRefusalToast } from '../toast/use-refusal-toast';

interface NewRowRequestInput {
  /** The addresses to which the request can be sent. */
  path: string | ((path: string) => boolean);
  /** Returns the current value of `settling`. */
  settlingNow(): boolean;
  /** Only called in the first render. */
  create(page: { settling(): boolean; warn(line: string): void }): StoreApi<NewRowRequestState>;
}

/**
 * Handles 新增…資料 in the program's menu. The request waits until the page is ready and no dialog is open. `settle` must
 * be called whenever one of these has changed. `dialog` stands on the page until the dialog of the new row can open.
 */
export function useNewRowRequest({ path, settlingNow, create }: NewRowRequestInput): {
  settle: () => void;
  dialog: ReactNode;
} {
  const warn = useRefusalToast();
  const isMounted = useIsMounted();
  const [request] = useState(() => create({ settling: () => !isMounted() || settlingNow(), warn }));
  const { ask, settle, drop } = request.getState();
  useNewItemRequest(path, true, () => {
    ask();
    return false;
  });
  const isWaitedFor = useStore(request, ({ waiting, opensAtOnce }) => waiting && opensAtOnce);
  return { settle, dialog: isWaitedFor && <RowBeingRead title="新增資料" onClose={drop} /> };
}
