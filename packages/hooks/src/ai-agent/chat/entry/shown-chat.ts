import type { AiChatStore } from '../store/ai-chat-state';
import { conversationOnScreen } from '../store/conversation-slice';

// What the chat shows is noted before a conversation is looked for. If it shows something else after the look, the
// person has moved on, and the conversation that was found must not open.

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
