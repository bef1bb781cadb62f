import { useIsMounted } from '@velmora/hooks/shared/use-is-mounted';
import type { NewRowRequestState } from '@velmora/hooks/table-view/new-row-request';
import { useState } from 'react';
import type { StoreApi } from 'zustand/vanilla';
import { useNewItemRequest } from '../address/use-new-item-request';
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
 * Handles 新增…資料 in the program's menu. The request waits until the page is ready and no dialog is open. The returned
 * function must be called whenever one of these has changed.
 */
export function useNewRowRequest({ path, settlingNow, create }: NewRowRequestInput): () => void {
  const warn = useRefusalToast();
  const isMounted = useIsMounted();
  const [request] = useState(() => create({ settling: () => !isMounted() || settlingNow(), warn }));
  const { ask, settle } = request.getState();
  useNewItemRequest(path, true, ask);
  return settle;
}
