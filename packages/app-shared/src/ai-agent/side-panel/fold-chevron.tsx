/*
 * Draws a downward chevron, turned by -90 degrees to point right when `folded`; the turn is
 * animated only where motion is allowed.
 */
import { cn } from '@velmora/core/look/cn';

import { ConversationIcon } from '../../conversation/conversation-icon';

export function FoldChevron({ folded }: { folded: boolean }) {
  return (
    <ConversationIcon
      name="chevron-down"
      size="3.5"
      className={cn('text-muted motion-safe:transition-transform', folded && '-rotate-90')}
    />
  );
}
