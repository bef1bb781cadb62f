import {
  CONTENT_PART_TITLE,
  type ContentHit,
  contentHitConversation,
  contentHitsToShow,
  type ContentSearchState,
  excerptMarkWords,
  type NextPageState,
  unansweredSearchWords,
} from '@velmora/core/ai-agent/conversation/content-search';
import type { Conversation } from '@velmora/core/conversation/conversation';
import { useAgentDirectory } from '@velmora/hooks/ai-agent/agent-directory/use-agent-directory';
import { useAiChatStores } from '@velmora/hooks/ai-agent/chat/ai-chat-context';
import {
  useAiContentSearch,
  useAiConversationList,
} from '@velmora/hooks/ai-agent/chat/visit/visit-store-hooks';
import { CHAT, openToWrite } from '@velmora/hooks/shared/open-to-write';
import { Button } from '@velmora/ui/button/button';
import { StatusText } from '@velmora/ui/form/status-text';
import { Spinner } from '@velmora/ui/status/spinner';
import { AiContentHitRow } from './ai-content-hit-row';

export interface AiContentHitsProps {
  /** The conversations that are already listed above. */
  listed: readonly Conversation[];
  onPicked(): void;
}

export function AiContentHits({ listed, onPicked }: AiContentHitsProps) {
  const { chat } = useAiChatStores();
  const agents = useAgentDirectory();
  const conversations = useAiConversationList((list) => list.conversations);
  const { state, hits, words, hasMore, more, showMore } = useAiContentSearch((contents) => contents);

  const isAnswered = state === 'answered';
  const shown = isAnswered ? contentHitsToShow(hits, listed) : [];
  if (state === 'idle' || (isAnswered && shown.length === 0 && !hasMore)) return null;

  function pick({ message }: ContentHit, conversation: Conversation): void {
    openToWrite(() => {
      chat.getState().showMessageOnOpen(conversation.id, message.id);
      void chat.getState().selectConversation(conversation);
      onPicked();
    }, CHAT);
  }

  return (
    <section aria-label={CONTENT_PART_TITLE} className="not-first:mt-3">
      <h2 className="px-3 py-1.5 text-xs font-semibold text-muted">{CONTENT_PART_TITLE}</h2>
      <SearchStatus state={state} />
      {shown.map((hit) => (
        <AiContentHitRow
          key={hit.conversation.id}
          hit={hit}
          conversation={contentHitConversation(hit, conversations)}
          words={excerptMarkWords(words)}
          agents={agents}
          onPick={pick}
        />
      ))}
      {isAnswered && hasMore && <SearchStatus state={more} />}
      {isAnswered && hasMore && more !== 'loading' && (
        <Button variant="quiet" className="w-full" onClick={() => void showMore()}>
          顯示更多
        </Button>
      )}
    </section>
  );
}

/** A spinner during the search on the site, or the reason why it failed. */
function SearchStatus({ state }: { state: ContentSearchState | NextPageState }) {
  if (state === 'searching' || state === 'loading') {
    return (
      <div role="status" aria-label="搜尋中" className="flex justify-center py-2">
        <Spinner size="4" tone="quiet" />
      </div>
    );
  }
  const words = unansweredSearchWords(state);
  return (
    words && (
      <StatusText role="status" className="px-3 py-1.5">
        {words}
      </StatusText>
    )
  );
}
