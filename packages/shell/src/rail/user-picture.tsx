import type { StartUpUser } from '@velmora/core/web/start-up/start-up-data';
import { JdenticonAvatar } from '@velmora/ui/status/jdenticon-avatar';

export interface UserPictureProps {
  user: Pick<StartUpUser, 'name' | 'avatarUrl'>;
  /** In pixels. */
  size: number;
}

/** The person's picture, or one that is generated from their name. The name itself must be shown next to it. */
export function UserPicture({ user: { name, avatarUrl }, size }: UserPictureProps) {
  if (!avatarUrl) return <JdenticonAvatar name={name} size={size} aria-hidden className="shrink-0" />;
  return (
    <img
      src={avatarUrl}
      alt=""
      width={size}
      height={size}
      style={{ width: size, height: size }}
      className="max-w-none shrink-0 rounded-full object-cover"
    />
  );
}
