import { tickedRoles, toggleMemberRole } from '@velmora/core/settings/project/members/member-list';
import type { RoleReference } from '@velmora/core/settings/project/members/member-requests';
import { useState } from 'react';

/** The selected roles of a member. `writing` is true until the last change was saved. */
export function useRoleTicks(roles: RoleReference[], writing: boolean) {
  const [sent, setSent] = useState<readonly RoleReference[] | null>(null);
  const [wasWriting, setWasWriting] = useState(writing);
  if (wasWriting !== writing) {
    setWasWriting(writing);
    if (!writing) setSent(null);
  }

  const ticked = tickedRoles(roles, sent, writing);
  return {
    ticked,
    /** Returns all roles of the member after the change, which the caller must save. */
    tick(role: RoleReference): RoleReference[] {
      const next = toggleMemberRole(ticked, role);
      setSent(next);
      return next;
    },
  };
}
