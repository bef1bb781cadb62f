import { cn } from '@velmora/core/cn';
import type { ComponentProps, ReactNode } from 'react';
import { TabPanel, TabsWithPanels, type TabPanelProps, type TabsProps } from './tabs-with-panels';

const TAB_LIST_CLASS =
  'flex w-32 shrink-0 flex-col gap-1 border-r border-line bg-surface-4 p-2 @max-md:w-28 @max-md:px-1.5';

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

export type FormRailProps<Value extends string> = TabsProps<Value, FormRailTab<Value>>;

/** The upright rail of a settings form. An arrow key opens the next pane at once: the draft lives in the form. */
export function FormRail<Value extends string>(props: FormRailProps<Value>) {
  return (
    <TabsWithPanels
      {...props}
      orientation="vertical"
      activationMode="automatic"
      className="flex min-h-0 flex-1"
      listClassName={TAB_LIST_CLASS}
      tabClassName={TAB_CLASS}
      drawTab={({ value, label, icon, count = 0 }) => (
        <>
          {icon}
          <span className="truncate">{label}</span>
          {count > 0 && (
            <span data-test={`${props.testPrefix}-count-${value}`} className={TAB_COUNT_CLASS}>
              {count}
            </span>
          )}
        </>
      )}
    />
  );
}

/** One pane; a shut one is not in the page. */
export function FormRailPane(props: Pick<TabPanelProps, 'value' | 'children'>) {
  return <TabPanel {...props} className="space-y-5" />;
}

export function FormPaneTitle({ className, ...rest }: ComponentProps<'h3'>) {
  return <h3 {...rest} className={cn('text-base font-semibold text-ink', className)} />;
}

export function FormPaneNote({ className, ...rest }: ComponentProps<'p'>) {
  return <p {...rest} className={cn('text-sm text-muted', className)} />;
}
