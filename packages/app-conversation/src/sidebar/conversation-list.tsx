import type { Conversation } from '@velmora/core/conversation/conversation';
import { TooltipBox } from '@velmora/ui/tooltip/tooltip-box';
import { CustomerConversationRow } from './customer-conversation-row';
import { InternalConversationRow } from './internal-conversation-row';
import { useToday } from './use-today';

export interface ConversationListProps {
  conversations: readonly Conversation[];
  onSelect: (conversation: Conversation) => void;
}

export function ConversationList({ conversations, onSelect }: ConversationListProps) {
  const today = useToday();
  return (
    <TooltipBox>
      {/* The room at the end lets the last row scroll clear of the round button. */}
      <ul aria-label="對話列表" className="min-h-0 flex-1 overflow-y-auto px-2 pt-1 pb-20">
        {conversations.map((conversation) => {
          const Row = conversation.type === 'external' ? CustomerConversationRow : InternalConversationRow;
          return <Row key={conversation.id} conversation={conversation} today={today} onSelect={onSelect} />;
        })}
      </ul>
    </TooltipBox>
  );
}
