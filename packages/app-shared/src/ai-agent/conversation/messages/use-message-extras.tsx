/*
 * Supplies the render functions through which the message list adds an approval, a header and a
 * footer to AI chat messages. They share one lookup by message and index, and show nothing where
 * it has nothing for that message. Whether reading aloud is offered at all is settled once for the
 * whole list, and the footer combines it with what the single message allows.
 */
import type { MemoryChange } from '@velmora/core/ai-agent/reply/memory-changes';
import type { ChatModel, OfferedAgent } from '@velmora/core/conversation/chat-config';
import type { Message } from '@velmora/core/conversation/message';
import { settingsPath } from '@velmora/core/settings/settings-tabs';
import { CHAT_SPEECH_FLAG } from '@velmora/core/speech/chat-speech-flag';
import { useAiChat, useAiChatStores } from '@velmora/hooks/ai-agent/chat/ai-chat-context';
import type { MessageExtras } from '@velmora/hooks/ai-agent/chat/messages/message-extras';
import { useAiMessageExtras } from '@velmora/hooks/ai-agent/chat/messages/use-ai-message-extras';
import { useAiAgentChatConfig } from '@velmora/hooks/ai-agent/chat/page/ai-chat-start-data';
import { useVoiceCatalogue } from '@velmora/hooks/speech/voice-queries';
import { useMemo } from 'react';
import { useNavigate } from 'react-router';
import type { MessageSlot } from '../../../conversation/list/message-list';
import { MemoryLine } from '../../../conversation/reply/memory-line';
import { ScheduledReplyLine } from '../../../conversation/reply/scheduled-reply-line';
import { useFeatureFlag } from '../use-feature-flag';
import { AiToolApproval } from '../approval/ai-tool-approval';
import { AiMessageActions } from './ai-message-actions';

/**
 * One shared array for a missing model list. A literal as the default would be a new array in each
 * render and so a changed argument for useAiMessageExtras.
 */
const NO_MODELS: readonly ChatModel[] = [];

/**
 * Returns what the AI chat adds to each message of the message list. The list compares the props of these elements to
 * skip unchanged messages, so they must not contain inline objects or closures.
 */
export function useMessageExtras(
  messages: readonly Message[],
  agents: readonly OfferedAgent[],
): Record<'renderApproval' | 'renderAiHeader' | 'renderAiFooter', MessageSlot> {
  const { geminiModels = NO_MODELS, allThinkingLevels } = useAiAgentChatConfig();
  const extrasOf = useAiMessageExtras(messages, agents, geminiModels, allThinkingLevels);
  const offersReadAloud = useOffersReadAloud();

  // The functions keep their identity until the lookup or the read-aloud offer changes. Without
  // the memo, the list would get new functions with each render.
  return useMemo(
    () => ({
      renderApproval(message, index) {
        const { approval } = extrasOf(message, index);
        return approval && <AiToolApproval {...approval} message={message} />;
      },
      renderAiHeader(message, index) {
        const { scheduledReply } = extrasOf(message, index);
        return scheduledReply && <ScheduledReplyLine name={scheduledReply.name} />;
      },
      renderAiFooter: (message, index) => (
        <MessageFooter
          message={message}
          extras={extrasOf(message, index)}
          offersReadAloud={offersReadAloud}
        />
      ),
    }),
    [extrasOf, offersReadAloud],
  );
}

/**
 * True only if the flag is on, a read-aloud store exists and the catalogue names at least one
 * source. While the catalogue has no data, the count falls back to 0 and nothing is offered.
 */
function useOffersReadAloud(): boolean {
  const { readAloud } = useAiChatStores();
  // The flag hook must stand on the left of &&. On the right it would be skipped whenever the
  // store is null, which breaks the rule that hooks run in each render.
  const enabled = useFeatureFlag(CHAT_SPEECH_FLAG) && readAloud !== null;
  const catalogue = useVoiceCatalogue({ enabled, online: useAiChat((state) => state.online) });
  return enabled && (catalogue.data?.sources.length ?? 0) > 0;
}

interface MessageFooterProps {
  message: Message;
  extras: MessageExtras;
  offersReadAloud: boolean;
}

/**
 * The memory line and the toolbar appear independently of each other. canReadAloud comes after the
 * spread so that it overrides the message's own value: true there and false for the list gives
 * false.
 */
function MessageFooter({ message, extras: { memoryChanges, toolbar }, offersReadAloud }: MessageFooterProps) {
  return (
    <>
      {memoryChanges.length > 0 && <ManagedMemoryLine changes={memoryChanges} />}
      {toolbar && (
        <AiMessageActions
          {...toolbar}
          message={message}
          canReadAloud={toolbar.canReadAloud && offersReadAloud}
        />
      )}
    </>
  );
}

/**
 * Calls useNavigate itself, so the render functions need neither a closure for it nor another
 * dependency.
 */
function ManagedMemoryLine({ changes }: { changes: readonly MemoryChange[] }) {
  const navigate = useNavigate();
  return <MemoryLine changes={changes} onManage={() => void navigate(settingsPath('memory'))} />;
}
