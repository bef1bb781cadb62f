import type { PresenceChannel } from './collab-socket';
import { createMemberList, type MemberList, type PresenceMember } from './member-list';

/**
 * The other people who have the same body open. The list needs no function that stops it: leaving the channel removes
 * its listeners.
 */
export function createPresence(channel: PresenceChannel | null, currentUserId: string | null): MemberList {
  const { replace, ...list } = createMemberList();
  const isListed = (id: string) => list.members().some((member) => member.id === id);

  channel
    ?.here((members: PresenceMember[]) => replace(members.filter(({ id }) => id !== currentUserId)))
    .joining((member: PresenceMember) => {
      if (member.id !== currentUserId && !isListed(member.id)) replace([...list.members(), member]);
    })
    .leaving(({ id }: PresenceMember) => {
      if (isListed(id)) replace(list.members().filter((member) => member.id !== id));
    });

  return list;
}
