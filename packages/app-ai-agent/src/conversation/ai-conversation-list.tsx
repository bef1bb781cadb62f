import { RowsNearView } from '@velmora/app-shared/layout/rows-near-view/rows-near-view';
import { SidebarSkeleton } from '@velmora/app-shared/table-view/sidebar-skeleton';
import { listedAiConversations } from '@velmora/core/ai-agent/conversation/ai-conversation-list';
import { showsNoMatchWords } from '@velmora/core/ai-agent/conversation/content-search';
import type { Conversation } from '@velmora/core/conversation/conversation';
import { getDisplayTitle } from '@velmora/core/conversation/display-title';
import { emptyListWords } from '@velmora/core/conversation/list/conversation-list';
import { heldRows } from '@velmora/core/async/read';
import { useAgentDirectory } from '@velmora/hooks/ai-agent/agent-directory/use-agent-directory';
import { useAiChatStores } from '@velmora/hooks/ai-agent/chat/ai-chat-context';
import {
  useAiContentSearch,
  useAiConversationList,
} from '@velmora/hooks/ai-agent/chat/visit/visit-store-hooks';
import { useSteadyOrder } from '@velmora/hooks/list-in-use/use-steady-order';
import { useComposedText } from '@velmora/hooks/shared/use-composed-text';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { CHAT, openToWrite } from '@velmora/hooks/shared/open-to-write';
import { ReadLine } from '@velmora/ui/status/read-line';
import { TooltipBox } from '@velmora/ui/tooltip/tooltip-box';
import { useCallback, useMemo } from 'react';
import { AiContentHits } from './ai-content-hits';
import { AiConversationRow } from './ai-conversation-row';

const USUAL_ROW_HEIGHT = 42;

/** Lists the conversations with matching titles, and below them those whose messages match. */
export function AiConversationList({ onPicked }: { onPicked(): void }) {
  const { chat } = useAiChatStores();
  const agents = useAgentDirectory();
  const { conversations, status, search: typed, isKnown } = useAiConversationList((list) => list);
  const search = useComposedText(typed);
  const listed = useMemo(
    () => listedAiConversations(conversations, status, search, agents),
    [conversations, status, search, agents],
  );
  const { items, props } = useSteadyOrder(listed, `${status} ${search}`);
  const hasNothing = useAiContentSearch((contents) => showsNoMatchWords(search, listed, contents));

  const latestOnPicked = useLatest(onPicked);
  const pick = useCallback(
    (conversation: Conversation) => {
      openToWrite(() => {
        void chat.getState().selectConversation(conversation);
        latestOnPicked.read()();
      }, CHAT);
    },
    [chat, latestOnPicked],
  );

  const wordsOf = useCallback(
    (conversation: Conversation) => getDisplayTitle(conversation, agents),
    [agents],
  );

  if (hasNothing)
    return (
      <ReadLine
        read={heldRows(listed, isKnown)}
        none={emptyListWords(search)}
        reading={<SidebarSkeleton />}
        centered
        className="px-3 py-8"
      />
    );

  return (
    <TooltipBox>
      <div>
        {listed.length > 0 && (
          <div {...props}>
            <RowsNearView
              as="ul"
              rows={items}
              wordsOf={wordsOf}
              usualHeight={USUAL_ROW_HEIGHT}
              aria-label="AI 對話"
            >
              {(conversation) => (
                <li key={conversation.id} data-row-id={conversation.id} className="pb-0.5">
                  <AiConversationRow conversation={conversation} agents={agents} onPick={pick} />
                </li>
              )}
            </RowsNearView>
          </div>
        )}
        <AiContentHits listed={listed} onPicked={onPicked} />
      </div>
    </TooltipBox>
  );
}
