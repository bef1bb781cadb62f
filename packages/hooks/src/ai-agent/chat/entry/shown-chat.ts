import type { AiChatStore } from '../store/ai-chat-state';
import { conversationOnScreen } from '../store/conversation-slice';

// A look for a conversation takes its time, and must not undo a move that the person made meanwhile.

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
