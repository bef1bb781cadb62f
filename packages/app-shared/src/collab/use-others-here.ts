import { type MemberList, NO_MEMBER_LIST, type PresenceMember } from '@velmora/core/web/collab/member-list';
import { useSyncExternalStore } from 'react';

/** Returns everybody else who has the page open, followed by the agents and others who are writing in its body. */
export function useOthersHere(presence: MemberList | null, writers: MemberList | null): PresenceMember[] {
  return [...usePresenceList(presence), ...usePresenceList(writers)];
}

function usePresenceList(list: MemberList | null): readonly PresenceMember[] {
  const { subscribe, members } = list ?? NO_MEMBER_LIST;
  return useSyncExternalStore(subscribe, members);
}
