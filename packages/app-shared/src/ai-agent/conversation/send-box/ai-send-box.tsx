/*
 * Joins the chat store and the parts made by `useAiSendBox` into the props of the shared
 * `MessageInput`. Sending is held back in two ways: `onSend` is null while the conversation is not
 * found or the messages behind an edit are loading, and `ai.blocked` is set for an outside reason
 * or for running speech input. The input is keyed by its place, so a change of place mounts a new
 * one. State that has to outlive this comes from the store or through `sendBox`.
 */
import { DRAFT_CONVERSATION_ID } from '@velmora/core/ai-agent/conversation/ai-conversation';
import type { LookOutcome } from '@velmora/core/ai-agent/conversation/ai-conversation-list';
import { isOfLastTurn } from '@velmora/core/ai-agent/conversation/message-extras-rules';
import { skillPaletteCollection } from '@velmora/core/ai-agent/send-box/skill-palette';
import { cn } from '@velmora/core/look/cn';
import { AI_CHAT_ATTACH } from '@velmora/core/conversation/send-box/chat-attach';
import type { WorkStop } from '@velmora/core/conversation/work-stop';
import { readOnlyReasonOf } from '@velmora/core/platform/offline-words';
import { useAiChat, useAiChatStores } from '@velmora/hooks/ai-agent/chat/ai-chat-context';
import { sendBoxesToTakeOver } from '@velmora/hooks/ai-agent/chat/store/conversation-slice';
import { openEditDraft } from '@velmora/hooks/ai-agent/chat/store/hand-over-slices';
import { useAiMessages } from '@velmora/hooks/ai-agent/chat/visit/visit-store-hooks';
import { StatusText } from '@velmora/ui/form/status-text';
import { type RefObject, useEffect, useMemo } from 'react';
import { useShallow } from 'zustand/react/shallow';
import { CHAT_COLUMN_CLASS } from '../../../conversation/chat-column';
import type { MessageListHandle } from '../../../conversation/list/message-list';
import { MessageInput } from '../../../conversation/send-box/message-input';
import { EarlierQuestionLine } from '../approval/question-links';
import { SendBoxSettingsButton } from '../settings-menu/send-box-settings-button';
import { aiTextOwner } from './ai-text-owner';
import { useAiSendBoxPlace } from './use-ai-send-box-place';
import type { SendBoxParts } from './use-ai-send-box';

export interface AiSendBoxProps {
  sendBox: SendBoxParts;
  /**
   * While this is null, the words from the quick start are held back.
   */
  entry: LookOutcome | null;
  coding: boolean;
  /**
   * Shown above the input, and blocks sending for as long as it holds words.
   */
  sendBlockedBy: string | null;
  workStop: WorkStop | null;
  messageList: RefObject<MessageListHandle | null>;
}

/** The shared send box with the additions of the AI chat. */
export function AiSendBox({ sendBox, entry, coding, sendBlockedBy, workStop, messageList }: AiSendBoxProps) {
  const { taskMode, skills, speech } = sendBox;
  const { chat, parts } = useAiChatStores();
  const sending = useAiChat((state) => state.sending);
  const streamOpen = useAiChat((state) => state.streamOpen);
  const online = useAiChat((state) => state.online);
  // False while the store has no database or is still looking for a conversation. There is no send
  // handler then, so a message cannot go out before its conversation is known.
  const isFound = useAiChat((state) => state.hasDatabase && state.lookedFor === null);
  const editDraft = useAiChat(openEditDraft);
  // Only the messages tell what an edit replaces when the person returns to it.
  const isEditUnread = useAiMessages(({ loading }) => editDraft !== null && loading);
  // Stays false while the messages load, because an incomplete list could make a current edit look
  // outdated. After that it is true as soon as the edited message is not part of the last turn.
  const editIsOutdated = useAiMessages(
    ({ messages, loading }) => editDraft !== null && !loading && !isOfLastTurn(messages, editDraft.messageId),
  );
  const starterPromptPick = useAiChat((state) => state.starterPromptPick);
  // Null if no conversation is active. The text is then owned by the draft's Environment in a
  // coding chat, and by nobody otherwise.
  const open = useAiChat((state) => state.activeConversation);
  // Picked Environments are kept by conversation id, and a draft uses a fixed id of its own. No
  // pick gives null.
  const draftEnvironment = useAiChat((state) => state.pickedEnvironments[DRAFT_CONVERSATION_ID] ?? null);
  const quickStartWords = useAiChat((state) => state.quickStartWords);
  // Falsy until `entry` is set. The effect below does nothing until then either, so the words wait
  // in the store for a later render.
  const initialMessage = entry && quickStartWords;
  const place = useAiSendBoxPlace();
  // Compares the list item by item. Without this, a selector that builds a new array would count
  // as changed although it holds the same boxes.
  const boxesToTakeOver = useAiChat(useShallow(sendBoxesToTakeOver));

  // Only one send box takes the text from the quick start. If the chat kept it, the next box would open with it too.
  useEffect(() => {
    // Effects run after the commit, so the input has been given the words before the store drops
    // them.
    if (initialMessage) chat.getState().handOverQuickStart(null);
  }, [initialMessage, chat]);

  const readOnlyReason = readOnlyReasonOf(online);
  // Memoised, so the input gets the same array until `skills` changes, and not a new one with each
  // store update.
  const palettes = useMemo(() => [skillPaletteCollection(skills)], [skills]);
  // Holds the refusal words only outside coding and only if there is a task mode control. In the
  // other cases it is falsy and no notice is drawn.
  const taskModeRefusal = !coding && taskMode.control !== 'none' && taskMode.refusal;

  return (
    <div className={cn(CHAT_COLUMN_CLASS, 'shrink-0 pb-5')}>
      <EarlierQuestionLine />
      {sendBlockedBy && (
        <StatusText role="status" size="xs" data-test="send-blocked" className="mb-1.5">
          {sendBlockedBy}
        </StatusText>
      )}
      <MessageInput
        key={place}
        place={place}
        keptAs={place}
        owner={aiTextOwner(open, coding ? draftEnvironment : null)}
        takesOver={boxesToTakeOver.map((box) => `${parts.app}:${box}`)}
        sending={sending}
        online={online}
        onSend={isFound && !isEditUnread ? sendBox.send : null}
        onInputHeightChange={() => messageList.current?.scrollToBottom()}
        palettes={palettes}
        ai={{
          attach: AI_CHAT_ATTACH,
          attachBlockedBy: readOnlyReason,
          blocked: Boolean(sendBlockedBy) || speech.blocksSending,
          speech: speech.speech,
          initialMessage,
          stoppable: streamOpen,
          onStop: () => chat.getState().abortStream(),
          workStop,
          editDraft,
          editIsOutdated,
          // An edit draft is cleared by the id of its conversation, so nothing happens if none is
          // active.
          onEditDraftEnded: () => open && chat.getState().clearEditDraft(open.id),
          starterPromptPick,
          leading: (
            <SendBoxSettingsButton
              taskMode={taskMode}
              coding={coding}
              onChooseModel={sendBox.chooseModel}
              onChooseThinkingLevel={sendBox.chooseThinkingLevel}
              readOnlyReason={readOnlyReason}
            />
          ),
          notice: taskModeRefusal && <p role="status">{taskModeRefusal}</p>,
        }}
      />
    </div>
  );
}
