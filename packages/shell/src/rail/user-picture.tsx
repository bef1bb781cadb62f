import type { StartUpUser } from '@velmora/core/web/start-up/start-up-data';
import { JdenticonAvatar } from '@velmora/ui/status/jdenticon-avatar';

export interface UserPictureProps {
  user: Pick<StartUpUser, 'name' | 'avatarUrl'>;
  /** In pixels. */
  size: number;
}

/** The person's picture, or the one that their name gives. The name itself stands beside it. */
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
