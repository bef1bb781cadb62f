import type { AiAgentAppTab, AiAgentPage } from '@velmora/core/ai-agent/ai-agent-address';
import type { ReactNode } from 'react';
import type { AiAgentGo } from './use-ai-agent-navigation';

// A tab is a hook: it takes the frame's handle, and returns what the frame draws in each of its places.

export interface AiAgentFrameHandle {
  page: AiAgentPage;
  go: AiAgentGo;
  /** The same move, once the tab on screen has agreed to it. */
  goAfterAsking(tab: AiAgentAppTab, rowId: string | null): void;
  /** In a narrow window the sidebar is a drawer. */
  openMobileSidebar(): void;
  closeMobileSidebar(): void;
}

export interface AiAgentTabView {
  listHeader?: ReactNode;
  list: ReactNode;
  /** The frame lays it over the list's lower right corner. */
  createButton: ReactNode;
  /** It stands in a flex row, with the panel at its right. */
  main: ReactNode;
  browserWindow?: ReactNode;
  panel?: ReactNode;
  overlays?: ReactNode;
  /** Asked before a move to `address` that the tab did not make itself. */
  mayLeave?(address: string): boolean | Promise<boolean>;
}
