/*
 * Fills the shared sidebar row for a conversation with a customer. The conversation and the agents
 * give the title, and the conversation alone gives the channel name, the platform icon and the
 * picture's address. The icon is built once and used in two places: after the title, and inside
 * the avatar when there is no picture to show. The avatar itself remembers whether its picture
 * failed to load.
 */
import { ConversationIcon } from '@velmora/app-shared/conversation/conversation-icon';
import {
  customerAvatarUrl,
  getExternalChannelName,
  getPlatformColorClass,
} from '@velmora/core/conversation/customer';
import { getConversationTypeIcon, getDisplayTitle } from '@velmora/core/conversation/display-title';
import { useConversationChatStores } from '@velmora/hooks/conversation/visit/conversation-chat-context';
import { memo, useState, type ReactNode } from 'react';
import { ConversationRow, type ConversationRowProps } from './conversation-row';

/**
 * memo compares the props shallowly, so a row skips a render only while its conversation and
 * callbacks keep their identity.
 */
export const CustomerConversationRow = memo(function CustomerConversationRow(props: ConversationRowProps) {
  const { conversation } = props;
  const { agents } = useConversationChatStores().parts;
  const name = getDisplayTitle(conversation, agents);
  const channelName = getExternalChannelName(conversation);
  const glyph = (
    <ConversationIcon
      name={getConversationTypeIcon(conversation)}
      className={getPlatformColorClass(conversation.external_platform)}
    />
  );

  // The spread comes first, so the title, badge, avatar and title suffix set here win over props
  // of the same name.
  return (
    <ConversationRow
      {...props}
      title={name}
      badgeClass="bg-success text-surface-3"
      avatar={<CustomerConversationAvatar url={customerAvatarUrl(conversation)} name={name} glyph={glyph} />}
      afterTitle={
        <>
          {glyph}
          {channelName && <span className="min-w-0 flex-1 truncate text-xs text-muted">{channelName}</span>}
        </>
      }
    />
  );
});

/** A platform's picture addresses expire, so a picture that fails is replaced by the platform's icon. */
function CustomerConversationAvatar({
  url,
  name,
  glyph,
}: {
  url: string | null;
  name: string;
  glyph: ReactNode;
}) {
  const [failed, setFailed] = useState(false);
  // An empty address counts as missing, just like null, so no img is rendered without a source.
  if (!url || failed)
    return <span className="grid size-8 place-items-center rounded-full bg-surface-hover">{glyph}</span>;
  return (
    <img
      src={url}
      alt={name}
      loading="lazy"
      className="size-8 rounded-full object-cover"
      onError={() => setFailed(true)}
    />
  );
}
