import type { CapabilityItem, ProjectRole } from './role-requests';
import { ROLE_UNNAMED } from './role-words';

/** The card for a new role, which is recognised by its empty id. */
export const NEW_ROLE_CARD: ProjectRole = {
  id: '',
  name: '',
  label: '',
  is_owner_role: false,
  capabilities: [],
  member_count: 0,
};

export const isNewRoleCard = ({ id }: Pick<ProjectRole, 'id'>): boolean => id === '';

export interface RoleCardOnList {
  /** The React key. It stays the same when the new role is saved, so that the form keeps its focus and text. */
  key: string;
  role: ProjectRole;
}

/** For roles that were created on this page, the key of their card by role id. */
export type RoleCardKeys = Readonly<Record<string, string>>;

export const roleCardKey = ({ id }: ProjectRole, keys: RoleCardKeys): string => keys[id] ?? id;

/** The cards of all roles, followed by that of a new one. */
export const roleCardsOf = (
  rows: readonly ProjectRole[],
  newCard: RoleCardOnList | null,
  keys: RoleCardKeys,
): RoleCardOnList[] => [
  ...rows.map((role) => ({ key: roleCardKey(role, keys), role })),
  ...(newCard ? [newCard] : []),
];

/** The built-in owner role cannot be changed. */
export const roleCardReadOnly = ({ is_owner_role: isOwnerRole }: ProjectRole, canManage: boolean): boolean =>
  isOwnerRole || !canManage;

export const mayDeleteRoleCard = (role: ProjectRole, canManage: boolean): boolean =>
  !roleCardReadOnly(role, canManage) && !isNewRoleCard(role);

export const roleCardTitle = (role: ProjectRole, nameDraft: string): string =>
  role.is_owner_role ? role.label : nameDraft || ROLE_UNNAMED;

export const roleCardCounts = (memberCount: number, heldCount: number, catalogCount: number): string =>
  `${memberCount} 人 · ${heldCount}/${catalogCount} 項權限`;

export interface CapabilityGroup {
  key: string;
  label: string;
  items: CapabilityItem[];
}

/** The groups have the order of their first items. */
export function capabilityGroups(catalog: readonly CapabilityItem[]): CapabilityGroup[] {
  const groups = new Map<string, CapabilityGroup>();
  for (const item of catalog) {
    const group = groups.get(item.group);
    if (group) group.items.push(item);
    else groups.set(item.group, { key: item.group, label: item.group_label, items: [item] });
  }
  return [...groups.values()];
}

/** All permissions of the role after one was added or removed, in the order of the catalogue. */
export const toggleCapability = (
  catalog: readonly CapabilityItem[],
  held: readonly string[],
  value: string,
): string[] =>
  catalog
    .map((item) => item.value)
    .filter((each) => (each === value ? !held.includes(each) : held.includes(each)));

/** The site refuses a role without a name, so a new role is only saved once it has one. */
export const tickWaitsForName = (isNew: boolean, nameDraft: string): boolean =>
  isNew && nameDraft.trim() === '';
