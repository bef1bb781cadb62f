import { cn } from '@velmora/core/look/cn';
import { Tabs } from 'radix-ui';
import { createContext, useContext, type ReactNode, type Ref } from 'react';
import { TabTrigger } from './tab-trigger';

export interface TabsProps<Value extends string, Tab> {
  value: Value;
  onValueChange: (value: Value) => void;
  tabs: readonly Tab[];
  testPrefix: string;
  label: string;
  /** The panels, and whatever the owner draws beside the tabs. */
  children?: ReactNode;
}

interface OwnProps<Value extends string, Tab> extends TabsProps<Value, Tab> {
  ref?: Ref<HTMLDivElement>;
  orientation?: 'horizontal' | 'vertical';
  /** Automatic: the arrow keys open what they reach. Manual: they only move the focus. */
  activationMode: 'automatic' | 'manual';
  className?: string;
  listClassName: string;
  tabClassName: string;
  drawTab: (tab: Tab) => ReactNode;
}

/** The open tab. With Radix alone, each closed tab would leave an empty panel in the page. */
const OpenTabContext = createContext<string | null>(null);

/** What the rows of tabs that have panels share; each brings its look. */
export function TabsWithPanels<Value extends string, Tab extends { value: Value }>({
  value,
  onValueChange,
  tabs,
  testPrefix,
  label,
  listClassName,
  tabClassName,
  drawTab,
  children,
  ...kit
}: OwnProps<Value, Tab>) {
  return (
    <OpenTabContext value={value}>
      <Tabs.Root {...kit} value={value} onValueChange={(picked) => onValueChange(picked as Value)}>
        <Tabs.List aria-label={label} className={listClassName}>
          {tabs.map((tab) => (
            <TabTrigger
              key={tab.value}
              value={tab.value}
              data-test={`${testPrefix}-${tab.value}`}
              className={tabClassName}
            >
              {drawTab(tab)}
            </TabTrigger>
          ))}
        </Tabs.List>
        {children}
      </Tabs.Root>
    </OpenTabContext>
  );
}

export interface TabPanelProps {
  value: string;
  /** Keeps what was typed in the panel while another tab is open. */
  forceMount?: boolean;
  className?: string;
  children?: ReactNode;
}

export function TabPanel({ value, forceMount = false, className, children }: TabPanelProps) {
  if (useContext(OpenTabContext) !== value && !forceMount) return null;
  return (
    <Tabs.Content
      value={value}
      forceMount={forceMount || undefined}
      className={cn('rounded-sm data-[state=inactive]:hidden', className)}
    >
      {children}
    </Tabs.Content>
  );
}
