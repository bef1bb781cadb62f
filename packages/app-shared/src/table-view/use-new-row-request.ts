import type { NewRowRequestState } from '@velmora/hooks/table-view/new-row-request';
import { useState } from 'react';
import type { StoreApi } from 'zustand/vanilla';
import { useNewItemRequest } from '../address/use-new-item-request';
import { useRefusalToast } from '../toast/use-refusal-toast';

interface NewRowRequestInput {
  /** The addresses at which the page takes the request. */
  path: string | ((path: string) => boolean);
  /** `settling` at the moment of the call. */
  settlingNow(): boolean;
  /** Only that of the first draw counts. */
  create(page: { settling(): boolean; warn(line: string): void }): StoreApi<NewRowRequestState>;
}

/**
 * 新增…資料 of the program's menu. It waits until the page has settled and no box stands over it: call the returned
 * function whenever one of them changed.
 */
export function useNewRowRequest({ path, settlingNow, create }: NewRowRequestInput): () => void {
  const warn = useRefusalToast();
  const [request] = useState(() => create({ settling: settlingNow, warn }));
  const { ask, settle } = request.getState();
  useNewItemRequest(path, true, ask);
  return settle;
}
