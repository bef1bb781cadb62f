import { cn } from '@velmora/core/cn';
import { Tabs } from 'radix-ui';
import { useContext, type ComponentProps, type ReactNode } from 'react';
import { OpenTabContext } from './open-tab-context';

const TAB_LIST_CLASS =
  'flex w-32 shrink-0 flex-col gap-1 border-r border-line bg-surface-4 p-2 min-[48rem]:w-40 min-[48rem]:p-3';

const TAB_CLASS =
  'flex cursor-pointer items-center gap-2 rounded-md px-2 py-1.5 text-left text-sm font-medium text-muted transition-colors hover:bg-surface-hover hover:text-ink data-[state=active]:bg-primary-wash data-[state=active]:text-primary-ink';

const TAB_COUNT_CLASS = 'ml-auto shrink-0 rounded-full bg-surface-press px-1.5 text-xs/5 text-ink/80';

export interface FormRailTab<Value extends string> {
  value: Value;
  label: ReactNode;
  icon?: ReactNode;
  /** How many things the pane holds; the one thing that a shut pane can still say. */
  count?: number;
}

export interface FormRailProps<Value extends string> {
  value: Value;
  onValueChange: (value: Value) => void;
  tabs: readonly FormRailTab<Value>[];
  testPrefix: string;
  label: string;
  /** The panes and whatever stands beside the rail. */
  children?: ReactNode;
}

/** The upright rail of a settings form. An arrow key opens the next pane at once: the draft lives in the form. */
export function FormRail<Value extends string>({
  value,
  onValueChange,
  tabs,
  testPrefix,
  label,
  children,
}: FormRailProps<Value>) {
  const open = (picked: string) => {
    const tab = tabs.find((one) => one.value === picked);
    if (tab) onValueChange(tab.value);
  };
  return (
    <OpenTabContext value={value}>
      <Tabs.Root
        value={value}
        onValueChange={open}
        orientation="vertical"
        activationMode="automatic"
        className="flex min-h-0 flex-1"
      >
        <Tabs.List aria-label={label} className={TAB_LIST_CLASS}>
          {tabs.map((tab) => (
            <Tabs.Trigger
              key={tab.value}
              value={tab.value}
              data-test={`${testPrefix}-${tab.value}`}
              className={TAB_CLASS}
            >
              {tab.icon}
              <span className="truncate">{tab.label}</span>
              {!!tab.count && tab.count > 0 && (
                <span data-test={`${testPrefix}-count-${tab.value}`} className={TAB_COUNT_CLASS}>
                  {tab.count}
                </span>
              )}
            </Tabs.Trigger>
          ))}
        </Tabs.List>
        {children}
      </Tabs.Root>
    </OpenTabContext>
  );
}

/** One pane; a shut one is not in the page. */
export function FormRailPane({ value, children }: { value: string; children?: ReactNode }) {
  if (useContext(OpenTabContext) !== value) return null;
  return (
    <Tabs.Content value={value} className="space-y-5 outline-none">
      {children}
    </Tabs.Content>
  );
}

export function FormPaneTitle({ className, ...rest }: ComponentProps<'h3'>) {
  return <h3 {...rest} className={cn('text-base font-semibold text-ink', className)} />;
}

export function FormPaneNote({ className, ...rest }: ComponentProps<'p'>) {
  return <p {...rest} className={cn('text-sm text-muted', className)} />;
}
