import type { ReactNode } from 'react';
import { TabPanel, TabsWithPanels, type TabPanelProps, type TabsProps } from './tabs-with-panels';

const TAB_CLASS =
  '-mb-px cursor-pointer whitespace-nowrap border-b-2 border-transparent px-3 py-2 text-sm text-muted transition-colors hover:text-ink data-[state=active]:border-primary data-[state=active]:font-medium data-[state=active]:text-primary-ink';

export interface TabRailProps<Value extends string> extends TabsProps<
  Value,
  { value: Value; label: ReactNode }
> {
  /** For panels that fill a box of their own height. */
  className?: string;
}

/** Tabs over a thin line, with panels under it. Arrows only move the focus; a press or Enter picks. */
export function TabRail<Value extends string>(props: TabRailProps<Value>) {
  return (
    <TabsWithPanels
      {...props}
      activationMode="manual"
      listClassName="flex flex-wrap gap-x-1 border-b border-line"
      tabClassName={TAB_CLASS}
      drawTab={(tab) => tab.label}
    />
  );
}

export function TabRailPanel(props: TabPanelProps) {
  return <TabPanel {...props} />;
}
