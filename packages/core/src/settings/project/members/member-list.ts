import type { ProjectMember, RoleReference } from './member-requests';

/** The list with the member as they are now, ordered by name. */
export const withMember = (members: readonly ProjectMember[], member: ProjectMember): ProjectMember[] =>
  [...members.filter(({ id }) => id !== member.id), member].toSorted((one, other) =>
    one.name.localeCompare(other.name, 'zh-TW'),
  );

/** The member's whole list after one tick. */
export const toggleMemberRole = (roles: readonly RoleReference[], role: RoleReference): RoleReference[] =>
  roles.some(({ id }) => id === role.id) ? roles.filter(({ id }) => id !== role.id) : [...roles, role];

/**
 * The roles that the boxes show, and on which the next tick builds. Until the last write of the member has ended, that
 * is the list sent last: the response to an earlier write does not hold the ticks made since.
 */
export const tickedRoles = (
  held: readonly RoleReference[],
  sent: readonly RoleReference[] | null,
  writing: boolean,
): readonly RoleReference[] => (writing && sent) || held;

export type RemovalMode = 'leave' | 'remove';

export const removalModeOf = ({ is_self: isSelf }: ProjectMember): RemovalMode =>
  isSelf ? 'leave' : 'remove';
