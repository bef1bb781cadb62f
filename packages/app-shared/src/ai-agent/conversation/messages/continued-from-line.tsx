/*
 * Renders the line that names an earlier conversation, as a button while the list store holds that
 * conversation and as plain text otherwise.
 */
import type { ContinuedFromLine as Line } from '@velmora/core/ai-agent/conversation/continued-from';
import { useAiChatStores } from '@velmora/hooks/ai-agent/chat/ai-chat-context';
import { useStore } from 'zustand';

/** Names the conversation that this one continues. It is a link while that conversation exists. */
export function ContinuedFromLine({ line }: { line: Line }) {
  const { chat, list } = useAiChatStores();
  // find returns the stored object itself, so this renders again only when that entry is replaced,
  // added or removed, not at each change of the list.
  const source = useStore(list, (state) => state.conversations.find(({ id }) => id === line.sourceId));

  return (
    <p data-test="continued-from" className="flex justify-center text-xs/6 text-muted">
      {source ? (
        <button
          type="button"
          onClick={() => void chat.getState().selectConversation(source)}
          className="cursor-pointer truncate rounded-full border border-edge px-3 transition-colors hover:bg-surface-hover hover:text-ink"
        >
          {line.words}
        </button>
      ) : (
        line.words
      )}
    </p>
  );
}
