import { cn } from '@velmora/core/look/cn';
import type { ReactNode } from 'react';
import { TabPanel, TabsWithPanels, type TabPanelProps, type TabsProps } from './tabs-with-panels';

const TAB_CLASS =
  '-mb-px cursor-pointer whitespace-nowrap border-b-2 border-transparent px-3 py-2 text-sm text-muted transition-colors hover:text-ink data-[state=active]:border-primary data-[state=active]:font-medium data-[state=active]:text-primary-ink';

export interface TabRailProps<Value extends string> extends TabsProps<
  Value,
  { value: Value; label: ReactNode }
> {
  /** For panels that fill a container of fixed height. */
  className?: string;
}

/**
 * Tabs above a thin line, with their panels below. The arrow keys only move the focus, and a press or Enter opens a
 * tab.
 */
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

/** The padding keeps the focus ring away from the text. */
export function TabRailPanel({ className, ...rest }: TabPanelProps) {
  return <TabPanel {...rest} className={cn('-mx-2 -mb-2 px-2 pb-2 -outline-offset-2', className)} />;
}
