import { type ReactNode, useLayoutEffect } from 'react';
import { AiAgentLayout } from './ai-agent-layout';
import type { AiAgentFrameHandle, AiAgentTabView } from './ai-agent-tab';

export interface TabFrameProps {
  frame: AiAgentFrameHandle;
  mobileOpen: boolean;
  tabSwitch: ReactNode;
  onView(view: AiAgentTabView): void;
}

/** Renders a tab's view, and tells the frame which view is on the screen. */
export function TabFrame({ frame, onView, view, ...layout }: TabFrameProps & { view: AiAgentTabView }) {
  useLayoutEffect(() => onView(view));
  return <AiAgentLayout {...layout} view={view} onCloseMobile={frame.closeMobileSidebar} />;
}
