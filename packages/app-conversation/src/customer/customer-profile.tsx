/*
 * Draws the top of the customer panel: picture, name, platform, channel, and a button that reads
 * the profile again. The state of a refresh comes from a store that is looked up by conversation
 * id, while a picture that failed to load is remembered inside the picture's own component. The
 * platform's icon is used twice, small beside the channel and large in place of a missing picture.
 */
import { ConversationIcon } from '@velmora/app-shared/conversation/conversation-icon';
import type { Conversation } from '@velmora/core/conversation/conversation';
import {
  customerAvatarUrl,
  customerDisplayName,
  getExternalChannelName,
  getPlatformColorClass,
  getPlatformLabel,
} from '@velmora/core/conversation/customer';
import { getConversationTypeIcon } from '@velmora/core/conversation/display-title';
import { conversationManagerIds } from '@velmora/core/conversation/list/customer-managers';
import { useCustomerProfileRefreshStore } from '@velmora/hooks/conversation/customer/use-customer-panel-stores';
import { Button } from '@velmora/ui/button/button';
import { StatusText } from '@velmora/ui/form/status-text';
import { Tooltip } from '@velmora/ui/tooltip/tooltip';
import { useState } from 'react';
import { useStore } from 'zustand';

export function CustomerProfile({ conversation }: { conversation: Conversation }) {
  // The button is disabled while a refresh runs, so a second press cannot start another one. A
  // failure is shown below it as an alert.
  const { refreshing, failure, refresh } = useStore(useCustomerProfileRefreshStore(conversation.id));
  const platform = getPlatformLabel(conversation.external_platform);
  const channelName = getExternalChannelName(conversation);
  // With another key, a picture that could not be loaded is tried again.
  const pictureKey = [
    conversation.id,
    conversationManagerIds(conversation),
    customerAvatarUrl(conversation),
  ].join();

  return (
    <div className="flex flex-col items-center border-b border-line px-4 py-6 text-center">
      <CustomerPicture key={pictureKey} conversation={conversation} />
      <p className="mt-3 text-base font-semibold wrap-anywhere">{customerDisplayName(conversation)}</p>
      <p className="mt-1 flex max-w-full items-center gap-1.5 text-xs text-muted">
        <Tooltip content={platform}>
          <span role="img" aria-label={platform}>
            <PlatformIcon conversation={conversation} size="4" />
          </span>
        </Tooltip>
        {channelName && <span className="truncate">{channelName}</span>}
      </p>
      <Button variant="outline" className="mt-4" disabled={refreshing} onClick={() => void refresh()}>
        {refreshing ? '更新中…' : '更新資訊'}
      </Button>
      {failure && (
        <StatusText role="alert" tone="error" size="xs" className="mt-2 wrap-anywhere">
          {failure}
        </StatusText>
      )}
    </div>
  );
}

function CustomerPicture({ conversation }: { conversation: Conversation }) {
  // Nothing in this component sets this back to false. Only a new key from CustomerProfile does,
  // because React then mounts a new picture with fresh state.
  const [failed, setFailed] = useState(false);
  const url = customerAvatarUrl(conversation);
  if (!url || failed) {
    return (
      <span className="grid size-20 place-items-center rounded-full bg-surface-hover">
        <PlatformIcon conversation={conversation} size="8" />
      </span>
    );
  }
  return (
    <img
      src={url}
      alt={customerDisplayName(conversation)}
      className="size-20 rounded-full object-cover"
      onError={() => setFailed(true)}
    />
  );
}

/**
 * The shape comes from the conversation's type and the colour from its platform, so both places
 * show the same icon and differ only in size.
 */
function PlatformIcon({ conversation, size }: { conversation: Conversation; size: '4' | '8' }) {
  return (
    <ConversationIcon
      name={getConversationTypeIcon(conversation)}
      size={size}
      className={getPlatformColorClass(conversation.external_platform)}
    />
  );
}
