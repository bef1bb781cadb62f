import { cn } from '@velmora/core/look/cn';
import { useLayoutEffect, useRef, useState, type ComponentProps, type ReactNode } from 'react';
import { TabPanel, TabsWithPanels, type TabPanelProps, type TabsProps } from './tabs-with-panels';

/** With a smaller width, vertical tabs would leave too little room for a table. */
const LEAST_UPRIGHT_WIDTH = 480;

const UPRIGHT_LIST_CLASS =
  'flex w-32 shrink-0 flex-col gap-1 border-r border-line bg-surface-4 p-2 md:w-40 md:p-3';
const ACROSS_LIST_CLASS =
  'flex shrink-0 flex-wrap border-b border-line bg-surface-4 p-1.5 *:grow *:justify-center *:gap-1 *:px-1.5';

const TAB_CLASS =
  'flex cursor-pointer items-center gap-2 rounded-md px-2 py-1.5 text-left text-sm font-medium text-muted transition-colors hover:bg-surface-hover hover:text-ink data-[state=active]:bg-primary-wash data-[state=active]:text-primary-ink';

const TAB_COUNT_CLASS = 'shrink-0 rounded-full bg-surface-press px-1.5 text-xs/5 text-ink/80';

export interface FormRailTab<Value extends string> {
  value: Value;
  label: ReactNode;
  icon?: ReactNode;
  /** The number of items in the tab's content. It is shown even if the tab is closed. */
  count?: number;
}

export type FormRailProps<Value extends string> = TabsProps<Value, FormRailTab<Value>>;

/**
 * The tabs of a settings form. They are beside the content, or above it in a narrow form. An arrow key opens the next
 * tab at once, which loses nothing because the form stores the draft.
 */
export function FormRail<Value extends string>(props: FormRailProps<Value>) {
  const root = useRef<HTMLDivElement>(null);
  // This is measured here and not with a container query, because it also decides which arrow keys change the tab.
  const [isUpright, setUpright] = useState(true);
  useLayoutEffect(() => {
    const element = root.current!;
    const measure = () => setUpright(element.offsetWidth >= LEAST_UPRIGHT_WIDTH);
    const observer = new ResizeObserver(measure);
    observer.observe(element);
    measure();
    return () => observer.disconnect();
  }, []);

  return (
    <TabsWithPanels
      {...props}
      ref={root}
      orientation={isUpright ? 'vertical' : 'horizontal'}
      activationMode="automatic"
      className={cn('flex min-h-0 flex-1', !isUpright && 'flex-col')}
      listClassName={isUpright ? UPRIGHT_LIST_CLASS : ACROSS_LIST_CLASS}
      tabClassName={TAB_CLASS}
      drawTab={({ value, label, icon, count = 0 }) => (
        <>
          {isUpright && icon}
          <span className={cn('truncate', isUpright && 'grow')}>{label}</span>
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

/** The content of one tab. */
export function FormRailPane(props: Omit<TabPanelProps, 'className'>) {
  return <TabPanel {...props} className="space-y-5" />;
}

export function FormPaneTitle({ className, ...rest }: ComponentProps<'h3'>) {
  return <h3 {...rest} className={cn('text-base font-semibold text-ink', className)} />;
}

export function FormPaneNote({ className, ...rest }: ComponentProps<'p'>) {
  return <p {...rest} className={cn('text-sm text-muted', className)} />;
}
