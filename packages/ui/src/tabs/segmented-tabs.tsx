/*
 * Draws a row of tabs without panels, whose open tab is held by the parent. Radix handles the keys
 * and reports the picked value, `pick` passes it on, and another tab is open only once the parent
 * sends a new `value`. The same `value` chooses the look of each tab.
 */
import { cn } from '@velmora/core/look/cn';
import { Tabs } from 'radix-ui';
import type { ReactNode } from 'react';
import { TabTrigger } from './tab-trigger';

const TAB_CLASS =
  'flex min-w-0 flex-1 cursor-pointer items-center justify-center gap-1.5 rounded-sm px-2 transition-colors';
const SIZE_CLASS = { ordinary: 'h-7 text-sm', small: 'h-6 flex-none text-xs' };
const PICKED_TAB_CLASS = 'bg-surface-3 text-ink shadow-sm dark:bg-surface-press';
const OTHER_TAB_CLASS = 'text-ink/80 hover:text-ink';

/**
 * The badge is hidden from screen readers, and the `aria-label` of the tab holds the label alone,
 * so the count is not read out.
 */
const COUNT_CLASS =
  'inline-flex h-4 min-w-4 shrink-0 items-center justify-center rounded-full bg-danger px-1 text-[0.625rem] leading-none font-semibold text-white';

/**
 * A count of 99 is drawn as it is, and 100 becomes "99+".
 */
const LARGEST_COUNT = 99;

export interface SegmentedTab<Value extends string> {
  value: Value;
  label: string;
  icon?: ReactNode;
  /**
   * Without it, or at 0, the tab has no badge.
   */
  count?: number;
}

export interface SegmentedTabsProps<Value extends string> {
  value: Value;
  onValueChange: (value: Value) => void;
  tabs: readonly SegmentedTab<Value>[];
  label: string;
  size?: keyof typeof SIZE_CLASS;
}

/** Tabs of equal width above a list or a pane. The arrow keys only move the focus, and a press or Enter opens a tab. */
export function SegmentedTabs<Value extends string>({
  value,
  onValueChange,
  tabs,
  label,
  size = 'ordinary',
}: SegmentedTabsProps<Value>) {
  // Radix gives a plain string. The search in `tabs` brings back the `Value` type without a cast,
  // and a value that no tab has is ignored.
  const pick = (picked: string) => {
    const tab = tabs.find((one) => one.value === picked);
    if (tab) onValueChange(tab.value);
  };
  return (
    <Tabs.Root value={value} onValueChange={pick} activationMode="manual">
      <Tabs.List aria-label={label} className="flex rounded-md bg-surface-press p-0.5">
        {tabs.map((tab) => (
          <TabTrigger
            key={tab.value}
            value={tab.value}
            aria-label={tab.label}
            // There are no panels that a tab could control.
            aria-controls={undefined}
            className={cn(
              TAB_CLASS,
              SIZE_CLASS[size],
              tab.value === value ? PICKED_TAB_CLASS : OTHER_TAB_CLASS,
            )}
          >
            {tab.icon && <span className="inline-flex shrink-0">{tab.icon}</span>}
            <span className="truncate">{tab.label}</span>
            {!!tab.count && tab.count > 0 && (
              <span aria-hidden className={COUNT_CLASS}>
                {tab.count > LARGEST_COUNT ? `${LARGEST_COUNT}+` : tab.count}
              </span>
            )}
          </TabTrigger>
        ))}
      </Tabs.List>
    </Tabs.Root>
  );
}
