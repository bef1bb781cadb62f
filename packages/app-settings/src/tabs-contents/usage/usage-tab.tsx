/*
 * Turns the current address into one of the usage panels and shows it under a rail of tabs. The
 * open tab is not kept in state: picking one only navigates, and the render for the new path then
 * selects the panel.
 */
import { readSettingsAddress } from '@velmora/core/settings/settings-address';
import {
  DEFAULT_USAGE_TAB,
  USAGE_TABS,
  usagePath,
  type UsageTab as UsageTabWord,
} from '@velmora/core/settings/settings-tabs';
import { lazyPart } from '@velmora/shell/frame/late-part/lazy-part';
import { TabRail, TabRailPanel } from '@velmora/ui/tabs/tab-rail';
import type { ComponentType } from 'react';
import { useLocation, useNavigate } from 'react-router';

/**
 * The Record type demands a panel for each tab word. The lazy components are made once, at module
 * level, because a component made during a render would be a new type each time and React would
 * mount the panel again.
 */
const PANELS: Record<UsageTabWord, ComponentType> = {
  overview: lazyPart(async () => (await import('./overview-tab')).OverviewTab),
  'ai-spend-calls': lazyPart(async () => (await import('./usage-lists')).AiSpendCallsTab),
  'api-spend-calls': lazyPart(async () => (await import('./usage-lists')).ApiSpendCallsTab),
  prices: lazyPart(async () => (await import('./prices-tab')).PricesTab),
};

/** The 用量 tab: the costs of the person's own use of the site. The address alone decides which of its tabs is open. */
export function UsageTab() {
  const navigate = useNavigate();
  const address = readSettingsAddress(useLocation().pathname);
  // An address of another kind has no `usageTab`, so the default tab is used.
  const open = address.kind === 'usage' ? address.usageTab : DEFAULT_USAGE_TAB;
  const Panel = PANELS[open];

  return (
    <TabRail
      value={open}
      onValueChange={(picked) => void navigate(usagePath(picked))}
      tabs={USAGE_TABS}
      label="用量頁籤"
      testPrefix="usage-tab"
    >
      <TabRailPanel value={open}>
        <div className="pt-6">
          <Panel />
        </div>
      </TabRailPanel>
    </TabRail>
  );
}
