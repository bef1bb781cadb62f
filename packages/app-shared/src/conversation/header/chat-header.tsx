/*
 * Lays out the header bar: the button for the conversation list, the avatar, the title, then the
 * agent and platform if there are any, and the actions at the right. What to show is worked out by
 * the header rules in the core package from one shared subject, and this component only places the
 * results. The action props pass through untouched to the action row.
 */
import { getConversationTypeIcon } from '@velmora/core/conversation/display-title';
import {
  headerAgentNameOf,
  headerAvatarOf,
  headerPlatformOf,
  headerTitleOf,
  type HeaderSubject,
} from '@velmora/core/conversation/screen/chat-header-rules';
import { IconButton } from '@velmora/ui/button/icon-button';
import { Pill } from '@velmora/ui/status/pill';
import { Tooltip } from '@velmora/ui/tooltip/tooltip';
import { ConversationIcon } from '../conversation-icon';
import { ChatHeaderActions, type HeaderActions } from './chat-header-actions';
import { ChatHeaderAvatar } from './chat-header-avatar';

export interface ChatHeaderProps extends HeaderSubject, HeaderActions {
  onOpenMobileSidebar: () => void;
}

/** The bar above a conversation's messages. */
export function ChatHeader({
  conversation,
  isDraftAi,
  selectedAgent,
  agents,
  currentUserId,
  onOpenMobileSidebar,
  ...actions
}: ChatHeaderProps) {
  // The rules all get this same object, so avatar, title, agent and platform cannot disagree about
  // which conversation they describe.
  const subject = { conversation, isDraftAi, selectedAgent, agents, currentUserId };
  const agentName = headerAgentNameOf(subject);
  // This has two uses. It supplies the label, colour and channel name, and its being non-null
  // marks a customer conversation, which adds the customer button to the actions.
  const platform = headerPlatformOf(subject);

  // A draft, or a header without a conversation, still gets its avatar and title but no actions,
  // because those act on a conversation.
  return (
    <header className="flex h-12 shrink-0 items-center gap-3 border-b border-line bg-surface-3 px-4">
      <div className="flex min-w-0 grow items-center gap-2">
        <IconButton label="開啟對話列表" className="md:hidden" onClick={() => onOpenMobileSidebar()}>
          <ConversationIcon name="menu" size="5" />
        </IconButton>
        <ChatHeaderAvatar avatar={headerAvatarOf(subject)} />
        <h2 className="truncate text-base font-semibold">{headerTitleOf(subject)}</h2>
        {agentName && (
          <Pill className="max-w-[min(10rem,35%)] truncate bg-primary-wash font-normal text-ink">
            {agentName}
          </Pill>
        )}
        {platform && (
          <Tooltip content={platform.label}>
            <span role="img" aria-label={platform.label} className={platform.colorClass}>
              <ConversationIcon name={getConversationTypeIcon(conversation)} />
            </span>
          </Tooltip>
        )}
        {platform?.channelName && <span className="truncate text-xs text-muted">{platform.channelName}</span>}
      </div>
      {conversation && !isDraftAi && (
        <ChatHeaderActions
          {...actions}
          conversation={conversation}
          isCustomerConversation={platform !== null}
        />
      )}
    </header>
  );
}
