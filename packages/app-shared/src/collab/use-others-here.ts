import { type MemberList, NO_MEMBER_LIST, type PresenceMember } from '@velmora/core/web/collab/member-list';
import { useSyncExternalStore } from 'react';

/** The people first, then the writers. */
export function useOthersHere(presence: MemberList | null, writers: MemberList | null): PresenceMember[] {
  return [...usePresenceList(presence), ...useBodyWriters(writers)];
}

export function usePresenceList(list: MemberList | null): readonly PresenceMember[] {
  const { subscribe, members } = list ?? NO_MEMBER_LIST;
  return useSyncExternalStore(subscribe, members);
}

export const useBodyWriters = usePresenceList;
