import { AI_AGENT_TABS, type AiAgentAppTab } from '@velmora/core/ai-agent/ai-agent-address';
import { lastAct } from '@velmora/core/web/press/at-press';
import { CHAT, startWritingIn } from '@velmora/hooks/shared/open-to-write';
import { Icon } from '@velmora/ui/button/icon';
import { SegmentedTabs } from '@velmora/ui/tabs/segmented-tabs';
import { type ReactNode, useCallback, useRef } from 'react';

const TABS = AI_AGENT_TABS.map((tab) => ({ ...tab, icon: <Icon name={tab.icon} /> }));

/**
 * The switch above the sidebar. Each tab renders its own switch, so the focus is moved from one to the next. After a
 * click on 對話, the send box has it, because it takes the focus that nothing else has.
 */
export function useTabSwitch(tab: AiAgentAppTab, onPick: (tab: AiAgentAppTab) => void): ReactNode {
  const hadFocus = useRef(false);
  const isChat = tab === 'conversation';
  const carryFocus = useCallback(
    (box: HTMLDivElement) => {
      if (hadFocus.current && (lastAct().isKey || !isChat))
        box.querySelector<HTMLElement>('[aria-selected="true"]')?.focus();
      return () => {
        hadFocus.current = box.contains(document.activeElement);
      };
    },
    [isChat],
  );

  return (
    <div
      ref={carryFocus}
      // The browser would move the focus once more after the press, away from the send box.
      onMouseDown={(event) => event.preventDefault()}
      onClick={({ detail }) => isChat && detail > 0 && startWritingIn(CHAT)}
    >
      <SegmentedTabs label="AI Agent 分頁" value={tab} tabs={TABS} onValueChange={onPick} />
    </div>
  );
}
