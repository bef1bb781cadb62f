/*
 * Draws the AI icon in a round badge that keeps its size in a flex row: `size-12` with an icon of
 * size 6 if `large`, otherwise `size-8` with an icon of size 4.
 */
import { cn } from '@velmora/core/look/cn';
import { ConversationIcon } from '../../../conversation/conversation-icon';

export function AiMark({ large = false }: { large?: boolean }) {
  return (
    <span
      className={cn(
        'flex shrink-0 items-center justify-center rounded-full bg-primary-wash text-primary-ink',
        large ? 'size-12' : 'size-8',
      )}
    >
      <ConversationIcon name="ai" size={large ? '6' : '4'} />
    </span>
  );
}
