import { createContext, useContext, useMemo, useReducer } from 'react';

/** Counts the git steps of a visit. The views of the folder read again whenever it goes up. */
export interface FolderRefresh {
  version: number;
  bump(): void;
}

export const FolderRefreshContext = createContext<FolderRefresh>({ version: 0, bump() {} });

export const useFolderRefresh = () => useContext(FolderRefreshContext);

/** A count of the caller's own. The frame provides one to all views, and each 重新整理 button has another. */
export function useFolderRefreshCount(): FolderRefresh {
  const [version, bump] = useReducer((count: number) => count + 1, 0);
  return useMemo(() => ({ version, bump: () => bump() }), [version]);
}
