/*
 * Fills the shared sidebar row for an internal conversation. The title and the avatar both depend
 * on who is looking, so the current user's id goes into each of them. The avatar is one person, a
 * stack of people or a plain icon, and a starred conversation has a small star on its corner.
 */
import { GroupAvatarStack } from '@velmora/app-shared/conversation/avatars/group-avatar-stack';
import { PersonAvatar } from '@velmora/app-shared/conversation/avatars/person-avatar';
import { ConversationIcon } from '@velmora/app-shared/conversation/conversation-icon';
import type { Conversation } from '@velmora/core/conversation/conversation';
import { getDisplayTitle } from '@velmora/core/conversation/display-title';
import {
  getGroupAvatarParticipants,
  getOtherParticipant,
  isOneOnOneConversation,
} from '@velmora/core/conversation/participants';
import { useConversationChatStores } from '@velmora/hooks/conversation/visit/conversation-chat-context';
import { memo } from 'react';
import { ConversationRow, ROW_RING_CLASS, type ConversationRowProps } from './conversation-row';

export const InternalConversationRow = memo(function InternalConversationRow(props: ConversationRowProps) {
  const { conversation } = props;
  const { agents, currentUser } = useConversationChatStores().parts;

  // With Tailwind's default scale, 12.5 units are 50 px. Three avatars of 22 px would need 66 px
  // side by side, so their overlaps have to take up 16 px. A change of the stack's size needs a
  // new width here.
  return (
    <ConversationRow
      {...props}
      title={getDisplayTitle(conversation, agents, currentUser.id)}
      badgeClass="bg-primary text-white"
      avatar={
        // The width is that of three overlapping avatars, so that all titles are aligned.
        <span className="flex w-12.5 justify-center">
          <span className="relative">
            <InternalConversationAvatar conversation={conversation} currentUserId={currentUser.id} />
            {conversation.is_starred && (
              <span
                className={`absolute -right-1 -bottom-1 grid size-3.5 place-items-center rounded-full bg-amber-500 text-white ${ROW_RING_CLASS}`}
              >
                <ConversationIcon name="star" size="2" className="fill-current" />
              </span>
            )}
          </span>
        </span>
      }
    />
  );
});

function InternalConversationAvatar({
  conversation,
  currentUserId,
}: {
  conversation: Conversation;
  currentUserId: string;
}) {
  // The one-on-one case is decided first, so it never reaches the group's participants.
  if (isOneOnOneConversation(conversation)) {
    // There may be no other participant. The avatar then gets neither a name nor an address, and
    // the row is still drawn.
    const other = getOtherParticipant(conversation, currentUserId);
    return <PersonAvatar name={other?.name} avatarUrl={other?.avatarUrl} size={32} className="size-8" />;
  }
  // An empty list falls through to the icon at the end.
  const others = getGroupAvatarParticipants(conversation, currentUserId);
  if (others.length > 0)
    return <GroupAvatarStack participants={others} size={22} ringClass={ROW_RING_CLASS} />;
  return (
    <span className="grid size-8 place-items-center rounded-full bg-surface-press text-muted">
      <ConversationIcon name="internal" />
    </span>
  );
}
