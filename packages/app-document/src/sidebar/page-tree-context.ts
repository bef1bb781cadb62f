import type { OpenPageStore } from '@velmora/hooks/document/open-page/open-page-store';
import type { FoldedIdsState } from '@velmora/hooks/document/sidebar/folded-ids-store';
import { createContext, use } from 'react';
import type { StoreApi } from 'zustand/vanilla';
import type { RowDragHandlers } from './row-drag-handlers';
import type { SidebarDragStore } from './sidebar-drag-context';

/** What the rows of a tree share. It contains stores and no state, so that it never renders a row again. */
export interface PageTreeParts {
  folds: StoreApi<FoldedIdsState>;
  openPage: OpenPageStore;
  drag: SidebarDragStore;
  rowHandlers: RowDragHandlers;
  addChild(parentId: string): void;
}

export const PageTreeContext = createContext<PageTreeParts | null>(null);
export const PageTreeOnlineContext = createContext(false);

export function usePageTreeContext(): PageTreeParts {
  const parts = use(PageTreeContext);
  if (!parts) throw new Error('A PageTreeRow must be drawn inside a PageTree.');
  return parts;
}
