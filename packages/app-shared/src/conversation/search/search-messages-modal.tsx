/*
 * Shows a modal in which the person searches the messages of one conversation and picks a result.
 * Each change of the input outdates any running search and hands the text to a typing pause, which
 * later calls `run`. `run` asks the `search` prop and stores the outcome as a `Read` value in
 * `found`, from which the list, the spinner, the line for no match and the line for a failure are
 * drawn. The input and `run` share the gate in `searches`, so an answer is stored only if nothing
 * newer has begun.
 */
import type { SenderContext } from '@velmora/core/conversation/chat-agents';
import { errorMessage } from '@velmora/core/http/failure-lines';
import { failedRead, noneWords, READING, rowsOf, loadedRead, type Read } from '@velmora/core/async/read';
import { formatRelativeTime } from '@velmora/core/time/time-words';
import type { Message } from '@velmora/core/conversation/message';
import { getSenderName } from '@velmora/core/conversation/message-sender';
import { createLatestGate } from '@velmora/core/async/latest-gate';
import { CHAT, openToWrite } from '@velmora/hooks/shared/open-to-write';
import { useNow } from '@velmora/hooks/shared/use-now';
import { useTypingPause } from '@velmora/hooks/shared/use-typing-pause';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { ReadLine } from '@velmora/ui/status/read-line';
import { Spinner } from '@velmora/ui/status/spinner';
import { useState } from 'react';
import { ConversationIcon } from '../conversation-icon';
import { MarkedWords } from './marked-words';

const NOTE_CLASS = 'flex h-full flex-col items-center justify-center gap-2 text-muted';

export interface SearchMessagesModalProps {
  conversationId: string;
  /** Names the customer or the agent, whose messages contain no sender. */
  senderContext: SenderContext;
  /**
   * May reject. The rejection becomes a failed read with a way to try again, and the modal stays
   * open.
   */
  search: (words: string, conversationId: string) => Promise<readonly Message[]>;
  onClose: () => void;
  /**
   * Called before `onClose`, so the modal is still mounted when it runs.
   */
  onSelect: (message: Message) => void;
}

/** Searches the open conversation. It is open while it is mounted. */
export function SearchMessagesModal({
  conversationId,
  senderContext,
  search,
  onClose,
  onSelect,
}: SearchMessagesModalProps) {
  const [words, setWords] = useState('');
  const [found, setFound] = useState<Read<readonly Message[]>>(loadedRead([]));
  // The factory is passed without being called, so one gate lasts as long as the modal is mounted.
  // A new gate for each render would not know of the searches begun before.
  const [searches] = useState(createLatestGate);

  const run = async (typed: string) => {
    // Begins before the test for empty text, so that a run without words also outdates an earlier
    // search. Otherwise a late answer could fill the list again.
    const isNewest = searches.begin();
    if (typed.trim() === '') return setFound(loadedRead([]));
    setFound(READING);
    // Both outcomes become a `Read` value, so a failed search does not throw here. Its retry calls
    // `run` with the text of this search and takes a new turn at the gate.
    const answer = await search(typed, conversationId).then(loadedRead, (error: unknown) =>
      failedRead(errorMessage(error, '搜尋沒有完成，請再試一次。'), () => void run(typed)),
    );
    // If "ab" is still being searched when the person types "abc", the answer for "ab" is no
    // longer the newest and is dropped.
    if (isNewest()) setFound(answer);
  };
  const pause = useTypingPause((typed: string) => void run(typed));

  const hits = rowsOf(found);
  // Hands the message on first and closes the modal second, in one function, so that `openToWrite`
  // can receive both steps together.
  const pick = (message: Message) => {
    const show = () => {
      onSelect(message);
      onClose();
    };
    // A thread reply opens its thread, which has a send box of its own.
    if (message.parent_id) show();
    else openToWrite(show, CHAT);
  };

  return (
    <ModalShell
      title="搜尋訊息"
      hideHeader
      closesOnBackdrop
      widthClass="sm:max-w-lg"
      bodyClass=""
      bodyScrolls={false}
      onClose={onClose}
    >
      <div className="flex h-13 shrink-0 items-center gap-2.5 border-b border-line pr-12 pl-4">
        <ConversationIcon name="search" className="text-muted" />
        <input
          aria-label="搜尋訊息"
          enterKeyHint="search"
          placeholder="搜尋此對話的訊息..."
          className="h-full min-w-0 grow outline-none"
          value={words}
          onChange={({ target }) => {
            setWords(target.value);
            // The result of a running search does not fit the new text.
            searches.begin();
            // Earlier results stay on the screen during the pause. If there are none, the spinner is shown at once.
            if (hits.length === 0) setFound(READING);
            // Takes the text from the event, because `words` keeps its old value until the next
            // render.
            pause.typed(target.value);
          }}
        />
      </div>
      {/* The height is fixed, because the centred card would otherwise move the input while the person types. */}
      <div className="h-96 overflow-y-auto" aria-busy={found.state === 'reading'}>
        {words.trim() === '' ? (
          <p className={NOTE_CLASS}>
            <ConversationIcon name="search" size="8" className="text-edge" />
            輸入關鍵字搜尋訊息
          </p>
        ) : hits.length === 0 ? (
          <div className={NOTE_CLASS}>
            <ReadLine
              read={found}
              none={noneWords('找不到符合的訊息')}
              reading={<Spinner size="6" />}
              centered
            />
          </div>
        ) : (
          <ul className="divide-y divide-line">
            {hits.map((hit) => (
              <li key={hit.id}>
                <Hit
                  message={hit}
                  sender={searchResultSender(hit, senderContext)}
                  words={words}
                  onPick={pick}
                />
              </li>
            ))}
          </ul>
        )}
      </div>
    </ModalShell>
  );
}

/**
 * One result, as a button over the whole row. The marks follow the current text of the input, so
 * earlier results that stay during the typing pause are already marked by the new words.
 */
function Hit({
  message,
  sender,
  words,
  onPick,
}: {
  message: Message;
  sender: string;
  words: string;
  onPick: (message: Message) => void;
}) {
  const when = useNow((now) => formatRelativeTime(message.created_at, now));
  return (
    <button
      type="button"
      className="block w-full cursor-pointer px-4 py-2.5 text-left -outline-offset-2 transition-colors hover:bg-surface-hover"
      onClick={() => onPick(message)}
    >
      <span className="flex items-baseline justify-between gap-3">
        <span className="truncate font-semibold">{sender}</span>
        <span className="shrink-0 text-xs text-muted">{when}</span>
      </span>
      <span className="mt-0.5 line-clamp-2 wrap-anywhere">
        <MarkedWords text={message.content} words={words} />
      </span>
    </button>
  );
}

/** The site may leave out the sender, whose name the conversation knows too. */
function searchResultSender(message: Message, context: SenderContext): string {
  // Type and id must both match, so a participant of another type with an equal id is not taken
  // for the sender.
  const member = context.activeConversation?.participants.find(
    ({ participant_type: type, participant_id: id }) =>
      type === message.sender_type && id === message.sender_id,
  );
  // An empty name counts as missing, because `||` is used and not `??`. With a sender name of ''
  // and a participant named 'Ana', the result is 'Ana'.
  return message.sender?.name || member?.participant.name || getSenderName(message, context);
}
