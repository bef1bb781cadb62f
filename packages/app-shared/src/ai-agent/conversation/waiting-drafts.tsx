/*
 * Lists first messages of new chats that the person has left, each as a button that leads back to
 * its draft. `draftsElsewhere` maps boxes to conversation ids, and the text comes from the message
 * in the chat's overlay or else from the unsent messages. A click returns the chat to that box and
 * then reports its Environment.
 */
import { useAiChat, useAiChatStores } from '@velmora/hooks/ai-agent/chat/ai-chat-context';
import { useAiConversationList } from '@velmora/hooks/ai-agent/chat/visit/visit-store-hooks';
import { draftsElsewhere, environmentOfBox } from '@velmora/hooks/ai-agent/chat/store/conversation-slice';
import { CHAT, openToWrite } from '@velmora/hooks/shared/open-to-write';
import { useStore } from 'zustand';
import { useShallow } from 'zustand/react/shallow';
import type { UnsentMessage } from '../../conversation/send-box/unsent-messages';
import { useUnsentMessages } from '../../conversation/send-box/use-unsent-messages';

export interface WaitingDraftsProps {
  /** Called with the Environment of the draft in the Coding App, and otherwise with an empty text. */
  onPicked(environmentId: string): void;
}

/**
 * The new chats that the person has left before the site has answered their first message, or while that waits for the
 * connection. They have no conversation until then.
 */
export function WaitingDrafts({ onPicked }: WaitingDraftsProps) {
  const { environment, chat } = useAiChatStores();
  // The drafts appear only beside the plain list of active conversations. A search text or another
  // status hides them.
  const isFiltered = useAiConversationList(({ search, status }) => search !== '' || status !== 'active');
  const unsent = useStore(useUnsentMessages(), ({ messages }) => messages);
  const elsewhere = useAiChat(useShallow(draftsElsewhere));
  const ids = Object.values(elsewhere);
  // The filter makes a new array at each run. `useShallow` compares the items, so the list renders
  // again only when one of them changes.
  const sent = useAiChat(
    useShallow(({ overlay }) => overlay.filter(({ conversation_id }) => ids.includes(conversation_id))),
  );

  const drafts = Object.entries(elsewhere).flatMap(([box, id]) => {
    // The place of an unsent message is the app and the box joined by a colon. A message with a
    // reason does not count as waiting.
    const isWaiting = ({ place, reason }: UnsentMessage) =>
      reason === null && place === `${environment.app}:${box}`;
    const first = sent.find((message) => message.conversation_id === id);
    const { content, assets = [] } = unsent.find(isWaiting)?.message ?? {};
    const names = first ? [...first.pics, ...first.files] : assets;
    // A message without text is named after its attachments: `a.png` and `b.pdf` give
    // `a.png、b.pdf`. With neither text nor attachments the draft is left out.
    const words = (first?.content ?? content) || names.map(({ name }) => name).join('、');
    return words ? { box, words, waits: !first || first.isHeld } : [];
  });
  if (isFiltered || drafts.length === 0) return null;

  return (
    <ul aria-label="送出中的新對話">
      {drafts.map(({ box, words, waits }) => (
        <li key={box} className="pb-0.5">
          <button
            type="button"
            className="flex h-10 w-full cursor-pointer items-center gap-2 rounded-md px-3 text-left -outline-offset-2 transition-colors hover:bg-surface-hover"
            onClick={() =>
              openToWrite(() => {
                // The chat goes back to the box before `onPicked` runs, so the caller already
                // finds the draft in place.
                chat.getState().returnToDraft(box);
                onPicked(environmentOfBox(box));
              }, CHAT)
            }
          >
            <span className="grow truncate">{words}</span>
            {waits && <span className="shrink-0 text-xs text-muted">等待送出</span>}
          </button>
        </li>
      ))}
    </ul>
  );
}
