/*
 * Turns the avatar description that the header rules have worked out into a picture: a person's
 * face, a stack of faces, an icon in a circle, or nothing. The choice depends on `kind` alone.
 */
import { cn } from '@velmora/core/look/cn';
import type { HeaderAvatar } from '@velmora/core/conversation/screen/chat-header-rules';
import { GroupAvatarStack } from '../avatars/group-avatar-stack';
import { PersonAvatar } from '../avatars/person-avatar';
import { ConversationIcon } from '../conversation-icon';

const TONE_CLASS = {
  ai: 'bg-primary-wash text-primary-ink',
  internal: 'bg-primary-wash text-primary-ink',
};

export function ChatHeaderAvatar({ avatar }: { avatar: HeaderAvatar }) {
  switch (avatar.kind) {
    // The size is given twice, in pixels and as a class: 24 pixels equal `size-6` at a root font
    // size of 16 pixels.
    case 'person':
      return (
        <PersonAvatar
          name={avatar.person.name}
          avatarUrl={avatar.person.avatarUrl}
          size={24}
          className="size-6"
        />
      );
    case 'group':
      return (
        <GroupAvatarStack participants={avatar.participants} size={18} ringClass="ring-2 ring-surface-3" />
      );
    // Without a tone, the circle has no background and the icon keeps the surrounding text colour.
    case 'type':
      return (
        <span
          className={cn(
            'flex size-6 shrink-0 items-center justify-center rounded-full',
            avatar.tone && TONE_CLASS[avatar.tone],
          )}
        >
          <ConversationIcon name={avatar.icon} size="3" />
        </span>
      );
    case 'none':
      return null;
  }
}
