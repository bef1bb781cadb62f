/*
 * Renders one agent as a button that shows whether it is chosen. It keeps no state: a press only
 * calls onPress, and the look changes when the parent passes another value for checked.
 */
import { cn } from '@velmora/core/look/cn';
import type { OfferedAgent } from '@velmora/core/conversation/chat-config';
import { Pill } from '@velmora/ui/status/pill';
import { ConversationIcon } from '../../../conversation/conversation-icon';
import { AiMark } from './ai-mark';

export interface AgentCardProps {
  agent: OfferedAgent;
  checked: boolean;
  onPress(): void;
}

export function AgentCard({ agent: { name, tag, description }, checked, onPress }: AgentCardProps) {
  // The check badge is placed slightly outside the corner, so a parent that clips its overflow
  // would cut it off. A long tag is cut at half the width of its row, and data-tip carries its
  // full text. Name and description are limited to two lines each.
  return (
    <button
      type="button"
      aria-pressed={checked}
      onClick={() => onPress()}
      className={cn(
        'relative flex min-w-0 cursor-pointer items-start gap-2.5 rounded-xl border p-3 text-left transition-colors',
        checked ? 'border-primary bg-primary-wash' : 'border-edge hover:border-primary',
      )}
    >
      {checked && (
        <span className="absolute -top-1.5 -right-1.5 flex size-5 items-center justify-center rounded-full bg-primary text-white">
          <ConversationIcon name="check" size="3" />
        </span>
      )}
      <AiMark />
      <span className="min-w-0 grow">
        <span className="mb-1 flex items-start gap-1.5">
          <span className="line-clamp-2 font-semibold wrap-anywhere">{name}</span>
          {tag && (
            <Pill
              data-test="agent-tag"
              data-tip={tag}
              className="block max-w-1/2 shrink-0 truncate font-normal"
            >
              {tag}
            </Pill>
          )}
        </span>
        <span className="line-clamp-2 text-xs/5 text-muted">{description}</span>
      </span>
    </button>
  );
}
