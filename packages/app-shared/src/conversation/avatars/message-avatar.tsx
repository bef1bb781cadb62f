/*
 * Picks the avatar beside a message by the kind of its sender. Members get their own or a
 * generated picture, and the kinds in `MARKS` get a tinted icon. What remains is a platform
 * sender, who gets the platform's picture or, without a usable one, an icon for the conversation's
 * type.
 */
import { cn } from '@velmora/core/look/cn';
import type { Conversation } from '@velmora/core/conversation/conversation';
import { getPlatformColorClass } from '@velmora/core/conversation/customer';
import { getConversationTypeIcon } from '@velmora/core/conversation/display-title';
import type { SenderKind } from '@velmora/core/conversation/sender-types';
import { ConversationIcon } from '../conversation-icon';
import { PersonAvatar } from './person-avatar';

/**
 * 28px, and 32px from the `sm` breakpoint on, at the default root font size. All branches share
 * it, so avatars of different kinds line up.
 */
const SIZE_CLASS = 'size-7 sm:size-8';
const DISC_CLASS = `flex shrink-0 items-center justify-center rounded-full ${SIZE_CLASS}`;

/**
 * Covers the sender kinds that have neither a person nor a platform behind them. A new kind needs
 * an entry here or its own branch before the lookup.
 */
const MARKS = {
  ai: { icon: 'ai', tint: 'bg-primary-wash text-primary-ink' },
  workflow: { icon: 'workflow', tint: 'bg-petal-blue-wash text-petal-blue' },
  system: { icon: 'task-dispatcher', tint: 'bg-warning-wash text-warning-ink' },
} as const;

export interface MessageAvatarProps {
  senderName: string;
  senderAvatarUrl?: string | null;
  senderKind: SenderKind;
  /** Used to show the platform of a customer. */
  conversation?: Pick<Conversation, 'type' | 'external_platform'> | null;
  /**
   * True if the platform's picture could not be loaded, because its address expires. The caller remembers it after this
   * avatar is unmounted.
   */
  pictureFailed?: boolean;
  /**
   * Called when the picture fails to load. Nothing is remembered here, so the icon replaces the
   * picture only once the caller passes `pictureFailed` as true.
   */
  onPictureFailed?: () => void;
}

export function MessageAvatar({
  senderName,
  senderAvatarUrl,
  senderKind,
  conversation,
  pictureFailed = false,
  onPictureFailed,
}: MessageAvatarProps) {
  if (senderKind === 'member') {
    return <PersonAvatar name={senderName} avatarUrl={senderAvatarUrl} size={32} className={SIZE_CLASS} />;
  }
  // Leaves exactly the kinds that `MARKS` has as keys, so the lookup needs no fallback.
  if (senderKind !== 'platform') {
    const { icon, tint } = MARKS[senderKind];
    return (
      <span
        className={cn(DISC_CLASS, tint)}
        data-testid={senderKind === 'workflow' ? 'workflow-avatar' : undefined}
      >
        <ConversationIcon name={icon} />
      </span>
    );
  }
  if (senderAvatarUrl && !pictureFailed) {
    return (
      <img
        src={senderAvatarUrl}
        alt={senderName}
        loading="lazy"
        className={cn(DISC_CLASS, 'object-cover')}
        onError={() => onPictureFailed?.()}
      />
    );
  }
  return (
    <span
      className={cn(DISC_CLASS, 'bg-surface-hover', getPlatformColorClass(conversation?.external_platform))}
    >
      <ConversationIcon name={getConversationTypeIcon(conversation)} />
    </span>
  );
}
