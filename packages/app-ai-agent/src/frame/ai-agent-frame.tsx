/*
 * Picks the tab named by the page and hands it one set of props: a frame handle, the drawer state,
 * the tab switch and a callback that takes the tab's view. The view reported there is held outside
 * React state and read again when the tab switch asks to leave, so that its `mayLeave` can hold
 * the change back. The scheduled work tab is imported apart from this module, and a plain TabFrame
 * takes its place until it has loaded or if it fails.
 */
import {
  type AiAgentAppTab,
  type AiAgentPage,
  aiAgentPath,
  isAiAgentTab,
} from '@velmora/core/ai-agent/ai-agent-address';
import { holdValue } from '@velmora/hooks/shared/hold-value';
import { useLateArea } from '@velmora/shell/frame/late-part/use-late-part';
import { NotLoaded } from '@velmora/shell/screens/not-loaded';
import { useMemo, useState } from 'react';
import { ConversationTabFrame } from '../conversation/conversation-tab-frame';
import type { AiAgentFrameHandle, AiAgentTabView } from './ai-agent-tab';
import { TabFrame } from './tab-frame';
import { useAiAgentNavigation } from './use-ai-agent-navigation';
import { useTabSwitch } from './use-tab-switch';

const loadScheduledWork = () => import('../scheduled-work/scheduled-work-tab-frame');
const EMPTY_VIEW: AiAgentTabView = { list: null, createButton: null, main: null };
const NOT_LOADED_VIEW: AiAgentTabView = { ...EMPTY_VIEW, main: <NotLoaded className="flex-1" /> };

/** The frame shared by the two tabs. Only the current tab runs its hook, so that the other one costs nothing. */
export function AiAgentFrame({ page }: { page: AiAgentPage }) {
  const go = useAiAgentNavigation();
  const [mobileOpen, setMobileOpen] = useState(false);
  // Made once for each mounted frame. TabFrame writes into it after each of its renders, and it is
  // read when a tab change is asked for.
  const [viewOnScreen] = useState(() => holdValue<AiAgentTabView | null>(null));

  // Opening or closing the drawer does not change the dependencies, so the tabs keep the same
  // handle until the page or `go` changes.
  const frame = useMemo<AiAgentFrameHandle>(() => {
    async function goAfterAsking(tab: AiAgentAppTab, rowId: string | null): Promise<void> {
      const view = viewOnScreen.read();
      // With no view yet, or a view without `mayLeave`, the address changes at once. Otherwise a
      // false answer, given directly or through a promise, leaves it as it is.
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
  // Hooks must run in the same order on each render, so this stands before the returns below and
  // gets the current tab as a condition.
  const late = useLateArea(loadScheduledWork, tab === 'scheduled-work');

  const props = { frame, mobileOpen, tabSwitch, onView: viewOnScreen.set };
  if (tab === 'conversation') return <ConversationTabFrame {...props} />;
  // Must come before the test for `late` below, because the string 'failed' is truthy too and
  // would be used as the loaded module.
  if (late === 'failed') return <TabFrame {...props} view={NOT_LOADED_VIEW} />;
  return late ? <late.ScheduledWorkTabFrame {...props} /> : <TabFrame {...props} view={EMPTY_VIEW} />;
}
