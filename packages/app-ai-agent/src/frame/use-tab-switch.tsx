import { AI_AGENT_TABS, type AiAgentAppTab } from '@velmora/core/ai-agent/ai-agent-address';
import { Icon } from '@velmora/ui/button/icon';
import { SegmentedTabs } from '@velmora/ui/tabs/segmented-tabs';
import { type ReactNode, useCallback, useRef } from 'react';

const TABS = AI_AGENT_TABS.map((tab) => ({ ...tab, icon: <Icon name={tab.icon} /> }));

/** The switch above the sidebar. Each tab renders its own switch, so the focus is moved from one to the next. */
export function useTabSwitch(tab: AiAgentAppTab, onPick: (tab: AiAgentAppTab) => void): ReactNode {
  const hadFocus = useRef(false);
  const carryFocus = useCallback((box: HTMLDivElement) => {
    if (hadFocus.current) box.querySelector<HTMLElement>('[aria-selected="true"]')?.focus();
    return () => {
      hadFocus.current = box.contains(document.activeElement);
    };
  }, []);

  return (
    <div ref={carryFocus}>
      <SegmentedTabs label="AI Agent 分頁" value={tab} tabs={TABS} onValueChange={onPick} />
    </div>
  );
}
