import type { SidebarDragState } from '@velmora/hooks/document/sidebar/sidebar-drag-store';
import { createContext } from 'react';
import type { StoreApi } from 'zustand/vanilla';

export type SidebarDragStore = StoreApi<SidebarDragState>;

/** Lets one drag go over the trees of all headings. A tree drawn outside the sidebar keeps a store of its own. */
export const SidebarDragContext = createContext<SidebarDragStore | null>(null);
