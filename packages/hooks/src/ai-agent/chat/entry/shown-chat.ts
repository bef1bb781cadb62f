import type { AiChatStore } from '../store/ai-chat-state';
import { conversationOnScreen } from '../store/conversation-slice';

// Remembers what the chat shows before a conversation is looked for. If that has changed when the conversation is
// found, the person has opened something else, so the found one must not open.

export interface ShownChat {
  onScreen: string | null;
  awaited: string | null;
}

export function shownChatOf(chat: AiChatStore): ShownChat {
  const state = chat.getState();
  return { onScreen: conversationOnScreen(state), awaited: state.awaitingConnection };
}

export function stillShows(chat: AiChatStore, before: ShownChat): boolean {
  const { onScreen, awaited } = shownChatOf(chat);
  return onScreen === before.onScreen && awaited === before.awaited;
}
