import { Tabs } from 'radix-ui';
import { useContext, type ReactNode } from 'react';
import { OpenTabContext } from './open-tab-context';

const TAB_CLASS =
  '-mb-px cursor-pointer border-b-2 border-transparent px-3 py-2 text-sm text-muted transition-colors hover:text-ink data-[state=active]:border-primary data-[state=active]:font-medium data-[state=active]:text-primary-ink';

export interface TabRailProps<Value extends string> {
  value: Value;
  onValueChange: (value: Value) => void;
  tabs: readonly { value: Value; label: ReactNode }[];
  testPrefix: string;
  label: string;
  /** The panels, as `TabRailPanel`s. */
  children?: ReactNode;
}

/** Tabs over a thin line, with panels under it. Arrows only move the focus; a press or Enter picks. */
export function TabRail<Value extends string>({
  value,
  onValueChange,
  tabs,
  testPrefix,
  label,
  children,
}: TabRailProps<Value>) {
  return (
    <OpenTabContext value={value}>
      <Tabs.Root
        value={value}
        onValueChange={(picked) => onValueChange(picked as Value)}
        activationMode="manual"
      >
        <Tabs.List aria-label={label} className="flex gap-1 border-b border-line">
          {tabs.map((tab) => (
            <Tabs.Trigger
              key={tab.value}
              value={tab.value}
              data-test={`${testPrefix}-${tab.value}`}
              className={TAB_CLASS}
            >
              {tab.label}
            </Tabs.Trigger>
          ))}
        </Tabs.List>
        {children}
      </Tabs.Root>
    </OpenTabContext>
  );
}

export interface TabRailPanelProps {
  value: string;
  /** Keeps what was typed in the panel while another tab is open. */
  forceMount?: boolean;
  children?: ReactNode;
}

export function TabRailPanel({ value, forceMount = false, children }: TabRailPanelProps) {
  if (useContext(OpenTabContext) !== value && !forceMount) return null;
  return (
    <Tabs.Content
      value={value}
      forceMount={forceMount || undefined}
      className="outline-none data-[state=inactive]:hidden"
    >
      {children}
    </Tabs.Content>
  );
}
