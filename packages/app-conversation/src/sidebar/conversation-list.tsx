/*
 * Shows the conversations it is given, without filtering them. useSteadyOrder turns the newest
 * order into the order to show, which can lag behind while the list is in use, and supplies the
 * props of the scrolling element. RowsNearView then receives those rows and calls back for the
 * content of each.
 */
import { RowsNearView } from '@velmora/app-shared/layout/rows-near-view/rows-near-view';
import { previewOf } from '@velmora/core/conversation/blocks/person-block-rules';
import type { Conversation } from '@velmora/core/conversation/conversation';
import { getDisplayTitle } from '@velmora/core/conversation/display-title';
import {
  PREVIEW_LENGTH,
  useConversationChatStores,
  usePersonBlocks,
} from '@velmora/hooks/conversation/visit/conversation-chat-context';
import { useSteadyOrder } from '@velmora/hooks/list-in-use/use-steady-order';
import { TooltipBox } from '@velmora/ui/tooltip/tooltip-box';
import { useCallback } from 'react';
import { CustomerConversationRow } from './customer-conversation-row';
import { InternalConversationRow } from './internal-conversation-row';

const USUAL_ROW_HEIGHT = 59;

export interface ConversationListProps {
  conversations: readonly Conversation[];
  /** Identifies the filters of the list. When they change, the rows take their newest order at once. */
  listKey: string;
  onSelect: (conversation: Conversation) => void;
}

export function ConversationList({ conversations, listKey, onSelect }: ConversationListProps) {
  // Render `items`, not `conversations`: the latter is the newest order, and would let a row move
  // away from under the pointer.
  const { items, props } = useSteadyOrder(conversations, listKey);
  const { agents, currentUser } = useConversationChatStores().parts;
  const blockedIds = usePersonBlocks((state) => state.blockedIds);
  // These words are the title and the preview, joined by a space. Blocked people affect the
  // preview, so their ids are a dependency. The callback keeps its identity until one of the
  // dependencies changes.
  const wordsOf = useCallback(
    (conversation: Conversation) =>
      `${getDisplayTitle(conversation, agents, currentUser.id)} ${previewOf(conversation, blockedIds, PREVIEW_LENGTH)}`,
    [agents, currentUser.id, blockedIds],
  );
  return (
    <TooltipBox>
      {/* With the padding at the end, the last row can be scrolled out from under the round button. */}
      <div {...props} className="min-h-0 flex-1 overflow-y-auto px-2 pt-1 pb-20">
        <RowsNearView
          as="ul"
          rows={items}
          wordsOf={wordsOf}
          usualHeight={USUAL_ROW_HEIGHT}
          aria-label="對話列表"
        >
          {(conversation) => {
            // Any type other than 'external' gets the internal row.
            const Row = conversation.type === 'external' ? CustomerConversationRow : InternalConversationRow;
            // Keyed by conversation, the element of a row is moved rather than built anew when the
            // order changes, so it can keep the focus.
            return (
              <li
                key={conversation.id}
                data-row-id={conversation.id}
                // There is a thin line after each row except for the last.
                className="after:mx-2.5 after:block after:h-px after:bg-line/60 last:after:hidden"
              >
                <Row conversation={conversation} onSelect={onSelect} />
              </li>
            );
          }}
        </RowsNearView>
      </div>
    </TooltipBox>
  );
}
