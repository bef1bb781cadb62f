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
  /** Whether the panel that holds the list is open. */
  active: boolean;
  rowClassName?: string;
}

/** A list of groups, each a row that opens the group's menu at its side. */
export function SubmenuList({ groups, active, rowClassName }: SubmenuListProps) {
  const { rowOf } = useSubmenuList(active);
  return groups.map(({ key, label, rows }) => (
    <SubmenuRow key={key} label={label} rows={rows} className={rowClassName} {...rowOf(key)} />
  ));
}
