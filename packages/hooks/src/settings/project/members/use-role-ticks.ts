import { tickedRoles, toggleMemberRole } from '@velmora/core/settings/project/members/member-list';
import type { RoleReference } from '@velmora/core/settings/project/members/member-requests';
import { useState } from 'react';

/** The boxes of one member's roles. `writing` holds until the last write of the member has ended. */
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
    /** Returns the member's whole new list, which the caller sends. */
    tick(role: RoleReference): RoleReference[] {
      const next = toggleMemberRole(ticked, role);
      setSent(next);
      return next;
    },
  };
}
