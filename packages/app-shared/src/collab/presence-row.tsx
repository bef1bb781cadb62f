/*
 * Draws a row of overlapping avatars, one for each of the first `cap` members, and a last disc
 * that counts the others. With no members it renders nothing.
 */
import { cn } from '@velmora/core/look/cn';
import type { PresenceMember } from '@velmora/core/web/collab/member-list';
import { JdenticonAvatar } from '@velmora/ui/status/jdenticon-avatar';
import { Tooltip } from '@velmora/ui/tooltip/tooltip';

export interface PresenceRowProps {
  members: readonly PresenceMember[];
  /** The number of avatars that are shown. The rest are only counted. */
  cap?: number;
  className?: string;
}

/**
 * In pixels for the generated picture. It must match `size-6` below, which is 24px at the default
 * root font size.
 */
const FACE_SIZE = 24;
const DISC_CLASS = 'size-6 shrink-0 rounded-full ring-2 ring-surface-3';

/** Shows who else has this body open. */
export function PresenceRow({ members, cap = 3, className }: PresenceRowProps) {
  if (members.length === 0) return null;
  // Zero or negative when everybody fits, and then the disc is left out. With `cap` 3, five
  // members give 2 and a disc with "+2", while two members give -1 and no disc.
  const more = members.length - cap;
  const moreWords = `還有 ${more} 人`;

  return (
    <div data-test="presence-row" className={cn('flex items-center -space-x-1.5', className)}>
      {members.slice(0, cap).map(({ id, name }) => (
        <Tooltip key={id} content={name}>
          <JdenticonAvatar
            role="img"
            aria-label={name || '?'}
            name={name}
            size={FACE_SIZE}
            className={DISC_CLASS}
          />
        </Tooltip>
      ))}
      {more > 0 && (
        <Tooltip content={moreWords}>
          <span
            role="img"
            aria-label={moreWords}
            className={cn(DISC_CLASS, 'grid place-items-center bg-gray-600 text-xs text-white')}
          >
            +{more}
          </span>
        </Tooltip>
      )}
    </div>
  );
}
