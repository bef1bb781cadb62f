import {
  type AiAgentAppTab,
  type AiAgentPage,
  aiAgentPath,
  isAiAgentTab,
} from '@velmora/core/ai-agent/ai-agent-address';
import { holdValue } from '@velmora/hooks/shared/hold-value';
import { type ReactNode, useLayoutEffect, useMemo, useState } from 'react';
import { useConversationTab } from '../conversation/use-conversation-tab';
import { useScheduledWorkTab } from '../scheduled-work/use-scheduled-work-tab';
import { AiAgentLayout } from './ai-agent-layout';
import type { AiAgentFrameHandle, AiAgentTabView } from './ai-agent-tab';
import { useAiAgentNavigation } from './use-ai-agent-navigation';
import { useTabSwitch } from './use-tab-switch';

/** Holds what the two tabs share. Only the tab on screen runs its hook, so the other builds nothing. */
export function AiAgentFrame({ page }: { page: AiAgentPage }) {
  const go = useAiAgentNavigation();
  const [mobileOpen, setMobileOpen] = useState(false);
  const [viewOnScreen] = useState(() => holdValue<AiAgentTabView | null>(null));

  const frame = useMemo<AiAgentFrameHandle>(() => {
    async function goAfterAsking(tab: AiAgentAppTab, rowId: string | null): Promise<void> {
      const view = viewOnScreen.read();
      if (!view?.mayLeave || (await view.mayLeave(aiAgentPath(tab, rowId)))) go(tab, rowId);
    }
    return {
      page,
      go,
      goAfterAsking: (tab, rowId) => void goAfterAsking(tab, rowId),
      openMobileSidebar: () => setMobileOpen(true),
      closeMobileSidebar: () => setMobileOpen(false),
    };
  }, [page, go, viewOnScreen]);

  const tab = isAiAgentTab(page.tab) ? page.tab : 'conversation';
  const tabSwitch = useTabSwitch(tab, (picked) => frame.goAfterAsking(picked, null));
  const TabFrame = tab === 'conversation' ? ConversationTabFrame : ScheduledWorkTabFrame;
  return <TabFrame frame={frame} mobileOpen={mobileOpen} tabSwitch={tabSwitch} onView={viewOnScreen.take} />;
}

interface TabFrameProps {
  frame: AiAgentFrameHandle;
  mobileOpen: boolean;
  tabSwitch: ReactNode;
  onView(view: AiAgentTabView): void;
}

function ConversationTabFrame(props: TabFrameProps) {
  return <DrawnTab {...props} view={useConversationTab(props.frame)} />;
}

function ScheduledWorkTabFrame(props: TabFrameProps) {
  return <DrawnTab {...props} view={useScheduledWorkTab(props.frame)} />;
}

function DrawnTab({ frame, onView, view, ...layout }: TabFrameProps & { view: AiAgentTabView }) {
  useLayoutEffect(() => onView(view));
  return <AiAgentLayout {...layout} view={view} onCloseMobile={frame.closeMobileSidebar} />;
}
