/*
 * Builds the tabs beside a form: panesDrawn drops the pane 'permission' when it may not be shown,
 * and railTabsOf joins the remaining names with their labels and icons.
 */
import type { IconName } from '../../../look/icons';

export interface PaneTab {
  label: string;
  icon: IconName;
}

export interface RailTab<Pane extends string> extends PaneTab {
  value: Pane;
  count: number | null;
}

/** Every form has these two panes. */
export const COMMON_PANE_TABS = {
  basic: { label: '基本', icon: 'settings' },
  permission: { label: '權限', icon: 'lock' },
} as const satisfies Record<string, PaneTab>;

export function railTabsOf<Pane extends string>(
  panes: readonly Pane[],
  tabs: Record<Pane, PaneTab>,
  countOf: (pane: Pane) => number | null = () => null,
): RailTab<Pane>[] {
  // The order of `panes` is kept, and null stands for a tab without a count.
  return panes.map((value) => ({ value, ...tabs[value], count: countOf(value) }));
}

export function panesDrawn<Pane extends string>(panes: readonly Pane[], permissionShown: boolean): Pane[] {
  return panes.filter((pane) => permissionShown || pane !== 'permission');
}
