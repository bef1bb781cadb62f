import { createStore, type StoreApi } from 'zustand/vanilla';
import type { ChatParts } from '../../chat/chat-parts';
import { createLightboxSlice, type LightboxSlice } from '../../chat/lightbox-slice';
import { createOverlaySlice, type OverlaySlice } from '../../chat/overlay-slice';
import { createOpenConversationSlice, type OpenConversationSlice } from './open-conversation-slice';
import { createSendSlice, type SendSlice } from './send-slice';

export type ConversationChatState = OpenConversationSlice & SendSlice & OverlaySlice & LightboxSlice;
export type ConversationChatStore = StoreApi<ConversationChatState>;

/** Exists as long as the page, so that a message is still sent after the person has opened another app. */
export function createConversationChatStore(parts: ChatParts): ConversationChatStore {
  return createStore<ConversationChatState>()((...store) => ({
    ...createOpenConversationSlice(parts)(...store),
    ...createSendSlice(parts)(...store),
    ...createOverlaySlice(parts)(...store),
    ...createLightboxSlice()(...store),
  }));
}
