import type { SidebarDragState } from '@velmora/hooks/document/sidebar/sidebar-drag-store';
import { createContext } from 'react';
import type { StoreApi } from 'zustand/vanilla';

export type SidebarDragStore = StoreApi<SidebarDragState>;

/**
 * With this context, a page can be dragged between all trees of the sidebar. A tree outside of the sidebar has its own
 * store.
 */
export const SidebarDragContext = createContext<SidebarDragStore | null>(null);
