import type { Conversation } from '@velmora/core/conversation/conversation';
import { useSteadyOrder } from '@velmora/hooks/list-in-use/use-steady-order';
import { TooltipBox } from '@velmora/ui/tooltip/tooltip-box';
import { CustomerConversationRow } from './customer-conversation-row';
import { InternalConversationRow } from './internal-conversation-row';
import { RisingList } from './rising-list';

/** There is a thin line after each row except for the last. A row out of view needs no layout. */
const ITEM_CLASS =
  'after:mx-2.5 after:block after:h-px after:bg-line/60 last:after:hidden [contain-intrinsic-size:auto_3.5rem] [content-visibility:auto]';

export interface ConversationListProps {
  conversations: readonly Conversation[];
  /** The filters of the list. */
  question: string;
  onSelect: (conversation: Conversation) => void;
}

export function ConversationList({ conversations, question, onSelect }: ConversationListProps) {
  const { items, props } = useSteadyOrder(conversations, question);
  return (
    <TooltipBox>
      {/* With the padding at the end, the last row can be scrolled out from under the round button. */}
      <RisingList
        {...props}
        items={items}
        itemClass={ITEM_CLASS}
        aria-label="對話列表"
        className="min-h-0 flex-1 overflow-y-auto px-2 pt-1 pb-20"
      >
        {(conversation) => {
          const Row = conversation.type === 'external' ? CustomerConversationRow : InternalConversationRow;
          return <Row conversation={conversation} onSelect={onSelect} />;
        }}
      </RisingList>
    </TooltipBox>
  );
}
