import { cn } from '@velmora/core/look/cn';
import { Tabs } from 'radix-ui';
import { createContext, useContext, useState, type ReactNode, type Ref } from 'react';
import { TabTrigger } from './tab-trigger';

export interface TabsProps<Value extends string, Tab> {
  value: Value;
  onValueChange: (value: Value) => void;
  tabs: readonly Tab[];
  testPrefix: string;
  label: string;
  /** The panels, and anything else that is shown beside the tabs. */
  children?: ReactNode;
}

interface OwnProps<Value extends string, Tab> extends TabsProps<Value, Tab> {
  ref?: Ref<HTMLDivElement>;
  orientation?: 'horizontal' | 'vertical';
  /** With "automatic", the arrow keys open the next tab. With "manual", they only move the focus. */
  activationMode: 'automatic' | 'manual';
  className?: string;
  listClassName: string;
  tabClassName: string;
  drawTab: (tab: Tab) => ReactNode;
}

/** The value of the open tab. The panels use it, because Radix would leave an empty element for each closed tab. */
const OpenTabContext = createContext<string | null>(null);

/** The shared part of all tabs with panels. Each kind adds its own look. */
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
  /** Once its tab was opened, the panel stays mounted, and with it the typed text. */
  forceMount?: boolean;
  className?: string;
  children?: ReactNode;
}

export function TabPanel({ value, forceMount = false, className, children }: TabPanelProps) {
  const isOpen = useContext(OpenTabContext) === value;
  const [wasOpen, setWasOpen] = useState(isOpen);
  if (isOpen && !wasOpen) setWasOpen(true);
  if (!isOpen && !(wasOpen && forceMount)) return null;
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
