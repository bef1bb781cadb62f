import { cn } from '@velmora/core/look/cn';
import { JdenticonAvatar } from '@velmora/ui/status/jdenticon-avatar';

export interface AvatarPerson {
  name?: string | null;
  avatarUrl?: string | null;
}

export interface PersonAvatarProps extends AvatarPerson {
  /** In pixels. `className` must set the same size. */
  size: number;
  className: string;
}

/** A person's picture in a circle, or one generated from their name. */
export function PersonAvatar({ name, avatarUrl, size, className }: PersonAvatarProps) {
  if (!avatarUrl)
    return <JdenticonAvatar name={name ?? ''} size={size} className={cn('flex shrink-0', className)} />;
  return (
    <img
      src={avatarUrl}
      alt={name ?? ''}
      loading="lazy"
      className={cn('shrink-0 rounded-full object-cover', className)}
    />
  );
}
