/*
 * Draws the row of icon buttons at the right of the chat header. Optional props decide which
 * buttons exist, while the flags of the conversation choose the label, icon and colour of the star
 * and archive buttons. Nothing is stored here: a click calls the caller's callback, and the new
 * state comes back through the props. One reason string blocks share, search, star and archive
 * together, while the buttons for the channel and the panels stay usable.
 */
import type { Conversation } from '@velmora/core/conversation/conversation';
import { CHAT_HEADER_ACTION_WORDS as WORDS } from '@velmora/core/conversation/screen/chat-header-rules';
import { IconButton, type IconButtonProps } from '@velmora/ui/button/icon-button';
import { DisabledTooltip } from '@velmora/ui/tooltip/disabled-tooltip';
import type { ReactNode } from 'react';
import { ConversationIcon, type ConversationIconName } from '../conversation-icon';

const OPEN_CLASS = 'bg-primary-wash text-primary-ink';
/**
 * The star is filled through its parent: `*:` reaches the direct children of the element with this
 * class, and a CSS fill wins over the `fill="none"` attribute of the icon. The hover colour is
 * repeated so that a starred button stays in the warning colour under the pointer.
 */
const STARRED_CLASS = 'text-warning not-disabled:hover:text-warning *:fill-current';
const ARCHIVED_CLASS = 'text-primary-ink';

export interface HeaderPeopleChat {
  /**
   * The edit button needs both this and `isCurrentUserAdmin`.
   */
  isGroupChat: boolean;
  isCurrentUserAdmin: boolean;
  showCustomerPanel: boolean;
  onOpenEditChannel: () => void;
  onToggleCustomerPanel: () => void;
}

export interface HeaderActions {
  onSearch: () => void;
  onToggleStar: () => void;
  onToggleArchive: () => void;
  onOpenShare?: () => void;
  /** If given, the buttons that need the site are disabled for this reason. */
  readOnlyReason?: string | null;
  /**
   * Without this there is no toggle. The caller owns `open`, and `onToggle` must change it.
   */
  sidePanel?: { open: boolean; onToggle: () => void };
  browserMenu?: ReactNode;
  peopleChat?: HeaderPeopleChat;
}

export interface ChatHeaderActionsProps extends HeaderActions {
  conversation: Conversation;
  isCustomerConversation: boolean;
}

export function ChatHeaderActions({
  conversation,
  isCustomerConversation,
  onSearch,
  onToggleStar,
  onToggleArchive,
  onOpenShare,
  readOnlyReason,
  sidePanel,
  browserMenu,
  peopleChat,
}: ChatHeaderActionsProps) {
  // These flags describe the present state, so the labels name the opposite action: a starred
  // conversation offers to remove the star.
  const { is_starred: isStarred, is_archived: isArchived } = conversation;
  return (
    <div data-test="chat-header-actions" className="flex shrink-0 items-center gap-1">
      {peopleChat?.isGroupChat && peopleChat.isCurrentUserAdmin && (
        <HeaderButton label="編輯頻道" icon="pencil" onClick={() => peopleChat.onOpenEditChannel()} />
      )}
      {onOpenShare && (
        <HeaderButton
          label={WORDS.share}
          icon="share"
          blockedBy={readOnlyReason}
          onClick={() => onOpenShare()}
        />
      )}
      {isCustomerConversation && (
        <HeaderButton
          label={peopleChat?.showCustomerPanel ? '隱藏客戶資訊' : '客戶資訊'}
          icon="external"
          aria-haspopup="dialog"
          aria-expanded={peopleChat?.showCustomerPanel}
          className={peopleChat?.showCustomerPanel ? OPEN_CLASS : undefined}
          onClick={() => peopleChat?.onToggleCustomerPanel()}
        />
      )}
      <HeaderButton
        label={WORDS.search}
        icon="search"
        blockedBy={readOnlyReason}
        onClick={() => onSearch()}
      />
      <HeaderButton
        label={isStarred ? WORDS.unstar : WORDS.star}
        icon="star"
        blockedBy={readOnlyReason}
        className={isStarred ? STARRED_CLASS : undefined}
        onClick={() => onToggleStar()}
      />
      <HeaderButton
        label={isArchived ? WORDS.unarchive : WORDS.archive}
        icon={isArchived ? 'unarchive' : 'archive'}
        blockedBy={readOnlyReason}
        className={isArchived ? ARCHIVED_CLASS : undefined}
        onClick={() => onToggleArchive()}
      />
      {browserMenu}
      {sidePanel && (
        <HeaderButton
          label={sidePanel.open ? '關閉對話資訊' : '打開對話資訊'}
          icon="panel-right"
          data-test="side-panel-toggle"
          aria-pressed={sidePanel.open}
          aria-haspopup="dialog"
          aria-expanded={sidePanel.open}
          onClick={() => sidePanel.onToggle()}
        />
      )}
    </div>
  );
}

/**
 * `disabled` is left out so that a button can only be disabled together with a reason to show.
 */
interface HeaderButtonProps extends Omit<IconButtonProps, 'disabled' | 'children'> {
  label: string;
  icon: ConversationIconName;
  /** The reason why it is disabled. */
  blockedBy?: string | null;
}

/**
 * The default covers `undefined`, so a missing reason and `null` both leave the button enabled.
 * Any string disables it, even an empty one.
 */
function HeaderButton({ label, icon, blockedBy = null, ...rest }: HeaderButtonProps) {
  // The tooltip shows the reason if there is one, and the label otherwise. `label` and `disabled`
  // come after the spread, so nothing in `rest` can override them.
  return (
    <DisabledTooltip content={blockedBy ?? label}>
      <IconButton {...rest} label={label} disabled={blockedBy !== null}>
        <ConversationIcon name={icon} />
      </IconButton>
    </DisabledTooltip>
  );
}
