import type { CapabilityItem, ProjectRole } from './role-requests';
import { ROLE_UNNAMED } from './role-words';

/** A card with no role behind it yet, which its empty id tells. */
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
  /** Stays the same when the new card's role is made, so that its boxes keep their focus and their words. */
  key: string;
  role: ProjectRole;
}

/** The key of the card that a role was made on, by the role's id. */
export type RoleCardKeys = Readonly<Record<string, string>>;

export const roleCardKey = ({ id }: ProjectRole, keys: RoleCardKeys): string => keys[id] ?? id;

/** The roles, and last the card of one that is still to be made. */
export const roleCardsOf = (
  rows: readonly ProjectRole[],
  newCard: RoleCardOnList | null,
  keys: RoleCardKeys,
): RoleCardOnList[] => [
  ...rows.map((role) => ({ key: roleCardKey(role, keys), role })),
  ...(newCard ? [newCard] : []),
];

/** The owner role is built in. */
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

/** The blocks stand in the order of their first items. */
export function capabilityGroups(catalog: readonly CapabilityItem[]): CapabilityGroup[] {
  const groups = new Map<string, CapabilityGroup>();
  for (const item of catalog) {
    const group = groups.get(item.group);
    if (group) group.items.push(item);
    else groups.set(item.group, { key: item.group, label: item.group_label, items: [item] });
  }
  return [...groups.values()];
}

/** The whole list after one tick, in the catalog's order, whatever the order of the ticks. */
export const toggleCapability = (
  catalog: readonly CapabilityItem[],
  held: readonly string[],
  value: string,
): string[] =>
  catalog
    .map((item) => item.value)
    .filter((each) => (each === value ? !held.includes(each) : held.includes(each)));

/** The site refuses a role without a name, so the ticks of a new card are sent once it has one. */
export const tickWaitsForName = (isNew: boolean, nameDraft: string): boolean =>
  isNew && nameDraft.trim() === '';
