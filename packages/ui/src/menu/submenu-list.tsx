import type { ActionMenuRow } from '@velmora/core/form/action-menu-row';
import { SubmenuRow } from './submenu-row';
import { useSubmenuList } from './use-submenu-list';

export interface SubmenuGroup {
  key: string;
  label: string;
  rows: readonly ActionMenuRow[];
}

export interface SubmenuListProps {
  groups: readonly SubmenuGroup[];
  /** Whether the panel with the list is open. */
  active: boolean;
  rowClassName?: string;
}

/** A list of groups. Each is a row that opens the group's menu beside it. */
export function SubmenuList({ groups, active, rowClassName }: SubmenuListProps) {
  const { rowOf } = useSubmenuList(active);
  return groups.map(({ key, label, rows }) => (
    <SubmenuRow key={key} label={label} rows={rows} className={rowClassName} {...rowOf(key)} />
  ));
}
