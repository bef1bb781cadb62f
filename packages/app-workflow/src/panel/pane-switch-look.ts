import { cn } from '@velmora/core/look/cn';

// The styles that the views and the tabs in the title bar of a pane share.

export const PANE_SWITCH_CLASS = 'flex h-7 items-center rounded-md bg-surface-press p-0.5';

export const paneSwitchButtonClass = (isOn: boolean): string =>
  cn(
    'flex h-6 cursor-pointer items-center rounded-sm px-2 text-xs whitespace-nowrap transition-colors',
    isOn ? 'bg-surface-3 text-ink shadow-sm dark:bg-surface-press' : 'text-muted hover:text-ink',
  );
