import { cn } from '@velmora/core/look/cn';
import { PersonAvatar, type AvatarPerson } from './person-avatar';

const OVERLAP = 0.35;

export interface GroupAvatarStackProps {
  participants: readonly AvatarPerson[];
  /** The size of one avatar in pixels. */
  size?: number;
  max?: number;
  /** The ring separates the avatars, so it must have the colour of the background. */
  ringClass?: string;
}

/** The first members of a group, as overlapping avatars. */
export function GroupAvatarStack({
  participants,
  size = 20,
  max = 3,
  ringClass = 'ring-2 ring-surface-4',
}: GroupAvatarStackProps) {
  const shown = participants.slice(0, max);
  return (
    <span className="isolate flex shrink-0 items-center">
      {shown.map(({ name, avatarUrl }, index) => (
        <span
          key={index}
          className={cn('shrink-0 overflow-hidden rounded-full', ringClass)}
          style={{
            width: size,
            height: size,
            marginLeft: index === 0 ? 0 : -Math.round(size * OVERLAP),
            zIndex: shown.length - index,
          }}
        >
          <PersonAvatar name={name} avatarUrl={avatarUrl} size={size} className="size-full" />
        </span>
      ))}
    </span>
  );
}
