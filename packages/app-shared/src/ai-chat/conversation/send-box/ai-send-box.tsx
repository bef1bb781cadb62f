/*
 * Connects the AI chat's state to the shared `MessageInput`. Values that affect the drawing are
 * subscribed to through `useAiChat`, while the stop and edit callbacks fetch the chat store's
 * state when they are called. Sending and the choice of model come from `sendBox`, which the
 * parent supplies.
 */
import { DRAFT_CONVERSATION_ID } from '@velmora/core/ai-agent/conversation/ai-conversation';
import type { LookOutcome } from '@velmora/core/ai-agent/conversation/ai-conversation-list';
import { skillPaletteCollection } from '@velmora/core/ai-agent/send-box/skill-palette';
import { cn } from '@velmora/core/cn';
import { AI_CHAT_ATTACH } from '@velmora/core/conversation/send-box/chat-attach';
import type { WorkStop } from '@velmora/core/conversation/work-stop';
import { readOnlyReasonOf } from '@velmora/core/platform/offline-words';
import { useAiChat, useAiChatStores } from '@velmora/hooks/ai-agent/chat/ai-chat-context';
import { useAiAgentChatEnvironment } from '@velmora/hooks/ai-agent/chat/page/ai-agent-chat-environment';
import { StatusText } from '@velmora/ui/form/status-text';
import { type RefObject, useMemo } from 'react';
import { CHAT_COLUMN_CLASS } from '../../../conversation/chat-column';
import type { MessageListHandle } from '../../../conversation/list/message-list';
import { MessageInput } from '../../../conversation/send-box/message-input';
import { SendBoxSettingsButton } from '../settings-menu/send-box-settings-button';
import type { SendBoxParts } from './use-ai-send-box';

export interface AiSendBoxProps {
  sendBox: SendBoxParts;
  /**
   * While this is null, the box gets no initial message, even if the configuration has one.
   */
  entry: LookOutcome | null;
  coding: boolean;
  /**
   * The sentence that says why sending is blocked. It is shown above the box, and any non-empty
   * text also blocks the send.
   */
  sendBlockedBy: string | null;
  workStop: WorkStop | null;
  messageList: RefObject<MessageListHandle | null>;
}

/** The shared send box, with the AI chat's own parts put into it. */
export function AiSendBox({ sendBox, entry, coding, sendBlockedBy, workStop, messageList }: AiSendBoxProps) {
  // `speech.holdsTheSend` blocks sending just as `sendBlockedBy` does, but adds no sentence above
  // the box.
  const { taskMode, skills, speech } = sendBox;
  const { chat, environment } = useAiChatStores();
  // As long as `localChatStore` is null, the box is told that the chat is still opening.
  const { config, localChatStore } = useAiAgentChatEnvironment();
  const sending = useAiChat((state) => state.sending);
  const streamOpen = useAiChat((state) => state.streamOpen);
  const online = useAiChat((state) => state.online);
  const editDraft = useAiChat((state) => state.editDraft);
  const starterPromptPick = useAiChat((state) => state.starterPromptPick);
  // Null stands for a draft. `place` then falls back to the app's name joined with the draft id,
  // so drafts of different apps have different places.
  const conversationId = useAiChat((state) => state.activeConversation?.id ?? null);

  // One reason serves two controls: it blocks attaching files and is handed to the settings
  // button.
  const readOnlyReason = readOnlyReasonOf(online);
  // Memoised so that the input gets the same array until `skills` changes, and not a new one on
  // each render.
  const palettes = useMemo(() => [skillPaletteCollection(skills)], [skills]);
  // Gives a refusal only outside coding and when there is a task mode control to refuse. With
  // `coding` true the value is `false`, and no notice is drawn.
  const taskModeRefusal = !coding && taskMode.control !== 'none' && taskMode.refusal;

  return (
    <div className={cn(CHAT_COLUMN_CLASS, 'shrink-0 pb-5')}>
      {sendBlockedBy && (
        <StatusText role="status" size="xs" data-test="send-blocked" className="mb-1.5">
          {sendBlockedBy}
        </StatusText>
      )}
      <MessageInput
        // One box for all conversations, since what is typed goes along when a draft becomes a conversation.
        keptAs={environment.app}
        place={conversationId ?? `${environment.app}:${DRAFT_CONVERSATION_ID}`}
        sending={sending}
        online={online}
        onSend={sendBox.send}
        onInputHeightChange={() => messageList.current?.scrollToBottom()}
        palettes={palettes}
        ai={{
          attach: AI_CHAT_ATTACH,
          attachBlockedBy: readOnlyReason,
          blocked: Boolean(sendBlockedBy) || speech.holdsTheSend,
          opening: localChatStore === null,
          speech: speech.speech,
          initialMessage: entry ? config.initMessage : null,
          stoppable: streamOpen,
          onStop: () => chat.getState().abortStream(),
          workStop,
          conversationId,
          editDraft,
          onEditDraftEnded: () => chat.getState().clearEditDraft(),
          // Starts the edit draft again for the message that is handed back. Without a
          // conversation there is nothing to attach it to, so the call does nothing.
          onEditReturned: (messageId) =>
            conversationId && chat.getState().startEditDraft(conversationId, messageId, null),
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
