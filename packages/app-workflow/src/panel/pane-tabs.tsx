import { SegmentedTabs, type SegmentedTabsProps } from '@velmora/ui/tabs/segmented-tabs';

/** The tabs in the title bar of a pane. */
export const PaneTabs = <Value extends string>(props: Omit<SegmentedTabsProps<Value>, 'size'>) => (
  <SegmentedTabs {...props} size="small" />
);
