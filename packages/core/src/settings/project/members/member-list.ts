import type { ProjectMember, RoleReference } from './member-requests';

/** All roles of the member after one was added or removed. */
export const toggleMemberRole = (roles: readonly RoleReference[], role: RoleReference): RoleReference[] =>
  roles.some(({ id }) => id === role.id) ? roles.filter(({ id }) => id !== role.id) : [...roles, role];

/**
 * The roles that are shown as selected. While changes are being saved, these are the roles that were sent last, because
 * the response to an earlier request lacks the newer changes.
 */
export const tickedRoles = (
  held: readonly RoleReference[],
  sent: readonly RoleReference[] | null,
  writing: boolean,
): readonly RoleReference[] => (writing && sent) || held;

export type RemovalMode = 'leave' | 'remove';

export const removalModeOf = ({ is_self: isSelf }: ProjectMember): RemovalMode =>
  isSelf ? 'leave' : 'remove';
