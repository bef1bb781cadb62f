import { cn } from '@velmora/core/look/cn';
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

/** The frame that marks the focus keeps clear of the letters. */
export function TabRailPanel({ className, ...rest }: TabPanelProps) {
  return <TabPanel {...rest} className={cn('-mx-2 -mb-2 px-2 pb-2 -outline-offset-2', className)} />;
}
