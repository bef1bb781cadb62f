/*
 * Builds the toolbar of one message and binds its buttons to the chat's actions. Retrying and
 * editing go straight to their action, while continuing waits for an outcome and then either shows
 * the refusal or offers the new conversation for opening. The control for reading aloud is worked
 * out separately and is null when there is nothing to speak.
 */
import { useQueryClient } from '@tanstack/react-query';
import { aiAgentPath } from '@velmora/core/ai-agent/ai-agent-address';
import type { Message } from '@velmora/core/conversation/message';
import { spokenPiecesOf } from '@velmora/core/conversation/speech/spoken-pieces';
import { spokenTextOf } from '@velmora/core/conversation/speech/spoken-text';
import { atPress } from '@velmora/core/web/press/at-press';
import { stopWritingAhead, writeAhead } from '@velmora/core/web/write-ahead';
import { useAiChatStores } from '@velmora/hooks/ai-agent/chat/ai-chat-context';
import type { ToolbarExtras } from '@velmora/hooks/ai-agent/chat/messages/message-extras';
import { startReadAloud } from '@velmora/hooks/ai-agent/chat/messages/start-read-aloud';
import { useReadAloudPhase } from '@velmora/hooks/ai-agent/chat/messages/use-read-aloud-phase';
import {
  askLastTurnAgain,
  continueConversationFrom,
  editPrompt,
} from '@velmora/hooks/ai-agent/chat/sends/message-actions';
import { CHAT, openToWrite } from '@velmora/hooks/shared/open-to-write';
import { useMemo } from 'react';
import { AiMessageToolbar, type AiMessageToolbarProps } from '../../../conversation/reply/ai-message-toolbar';
import { useRefusalToast } from '../../../toast/use-refusal-toast';

export interface AiMessageActionsProps extends ToolbarExtras {
  message: Message;
}

/**
 * The toolbar of one message. It reads the chat only when a button is pressed, so a streaming reply does not render it
 * again.
 */
export function AiMessageActions({ message, canReadAloud, continuation, ...toolbar }: AiMessageActionsProps) {
  const stores = useAiChatStores();
  const { chat, messages } = stores;
  const showRefusal = useRefusalToast();

  async function continueFromHere(): Promise<void> {
    // The press must be captured before the await, as afterwards it would no longer describe the
    // moment of pressing. writeAhead also starts before it, and every outcome other than
    // 'continued' ends it again.
    const press = atPress();
    writeAhead();
    const outcome = await continueConversationFrom(stores, message);
    // A refusal is shown and then also leaves through the next line. Any other outcome that did
    // not continue ends without a message.
    if (outcome.kind === 'refused') showRefusal(outcome.words);
    if (outcome.kind !== 'continued') return stopWritingAhead();
    const { conversation } = outcome;
    const open = () => openToWrite(() => void chat.getState().selectConversation(conversation), CHAT);
    // The press gets both a way to open the conversation and a title with an address, so this
    // function does not itself decide to switch the chat.
    press.ifStillWaiting(open, {
      title: '已開新對話',
      to: aiAgentPath('conversation', conversation.id),
    });
  }

  // The message list is fetched inside onRetry, so the retry works on the messages as they are at
  // the press, not at the last render.
  return (
    <AiMessageToolbar
      {...toolbar}
      content={message.content}
      readAloud={useReadAloudControl(message, canReadAloud)}
      continuation={continuation && { ...continuation, onPress: () => void continueFromHere() }}
      onRetry={() => void askLastTurnAgain(chat, messages.getState().messages)}
      onEdit={() => editPrompt(chat, message)}
    />
  );
}

function useReadAloudControl(
  { id, content }: Message,
  canReadAloud: boolean,
): AiMessageToolbarProps['readAloud'] {
  const { parts, chat, readAloud } = useAiChatStores();
  const queryClient = useQueryClient();
  const phase = useReadAloudPhase(id);
  // While a reply is read aloud, its stop button stays, even if the device goes offline.
  const isOffered = canReadAloud || phase !== 'idle';
  // The text is cut into pieces only while reading aloud is offered, and again only when the
  // content changes. Otherwise the empty array makes the control null below.
  const pieces = useMemo(
    () => (isOffered ? spokenPiecesOf(spokenTextOf(content, { isReply: true })) : []),
    [isOffered, content],
  );
  // This return has to stay after the hooks above, so that their order is the same in each render.
  if (!readAloud || pieces.length === 0) return null;

  // In any phase but idle, a press stops the reading. Otherwise it starts one under the message's
  // id, the same key by which the phase is looked up.
  const onToggle = () => {
    if (phase !== 'idle') return readAloud.getState().stop();
    const { http, localMemory } = parts;
    const aiConversationId = chat.getState().activeConversation?.id ?? null;
    void startReadAloud({ readAloud, http, queryClient, localMemory, key: id, pieces, aiConversationId });
  };
  return { phase, onToggle };
}
