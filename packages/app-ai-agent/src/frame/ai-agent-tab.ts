import type { AiAgentAppTab, AiAgentPage } from '@velmora/core/ai-agent/ai-agent-address';
import type { ReactNode } from 'react';
import type { AiAgentGo } from './use-ai-agent-navigation';

// A tab is a hook. It gets the functions of the frame, and returns the content for each part of it.

export interface AiAgentFrameHandle {
  page: AiAgentPage;
  go: AiAgentGo;
  /** Calls `go` once the current tab has agreed. */
  goAfterAsking(tab: AiAgentAppTab, rowId: string | null): void;
  /** Opens the sidebar, which is a drawer in a narrow window. */
  openMobileSidebar(): void;
  closeMobileSidebar(): void;
}

export interface AiAgentTabView {
  listHeader?: ReactNode;
  list: ReactNode;
  /** Shown above the lower right corner of the list. */
  createButton: ReactNode;
  /** Shown in a flex row, to the left of the panel. */
  main: ReactNode;
  panel?: ReactNode;
  overlays?: ReactNode;
  /** Called before the address is changed by something other than the tab. */
  mayLeave?(address: string): boolean | Promise<boolean>;
}
