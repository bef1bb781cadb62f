/*
 * Gives a message list the function that looks up the extras of a message. The chat state is
 * narrowed to the fields that extras depend on, `aiMessageExtrasOf` works them out, and a cache
 * keyed by message object replaces an equal result with the earlier one.
 */
import type { ChatModel, ChatOption, OfferedAgent } from '@velmora/core/conversation/chat-config';
import type { Message } from '@velmora/core/conversation/message';
import { holdsSameData } from '@velmora/core/value/holds-same-data';
import { useMemo, useState } from 'react';
import { useShallow } from 'zustand/react/shallow';
import { useAiChat } from '../ai-chat-context';
import type { AiChatState } from '../store/ai-chat-state';
import { isAnsweringOnScreen } from '../streams/ai-answer';
import {
  aiMessageExtrasOf,
  type ExtrasChatState,
  type MessageExtras,
  type MessageExtrasOf,
} from './message-extras';

/**
 * Extras that have not changed keep their object, so that the words of a streaming reply draw no other message again.
 */
export function useAiMessageExtras(
  messages: readonly Message[],
  agents: readonly OfferedAgent[],
  models: readonly ChatModel[],
  allThinkingLevels: readonly ChatOption[],
): MessageExtrasOf {
  // `extrasStateOf` builds a new object at each call. The shallow comparison keeps the previous
  // one while its fields are the same, otherwise each change in the chat would renew the returned
  // function.
  const state = useAiChat(useShallow(extrasStateOf));
  // Lives outside the memo, so known extras survive a new function. The weak keys let replaced
  // message objects go.
  const [known] = useState(() => new WeakMap<Message, MessageExtras>());

  return useMemo(() => {
    const extrasOf = aiMessageExtrasOf(state, messages, agents, models, allThinkingLevels);
    return (message, index) => {
      const extras = extrasOf(message, index);
      const before = known.get(message);
      if (before && holdsSameData(before, extras)) return before;
      known.set(message, extras);
      return extras;
    };
  }, [state, messages, agents, models, allThinkingLevels, known]);
}

function extrasStateOf(state: AiChatState): ExtrasChatState {
  const { activeConversation, isDraft, selectedAgent, sending, online, continuingFromId } = state;
  const aiProcessing = isAnsweringOnScreen(state);
  return { activeConversation, isDraft, selectedAgent, sending, aiProcessing, online, continuingFromId };
}
