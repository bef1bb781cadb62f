import type { SentAsset } from '@velmora/core/conversation/message-attachments';
import type { EditDraft, StarterPromptPick } from '@velmora/core/conversation/send-box/edit-draft';
import type { AiChatState, AiSliceCreator } from './ai-chat-state';

// Values that one screen of the chat sets and another one reads.

export interface AiEditDraftSlice {
  /** By their conversations, because a changed one is kept while the person is elsewhere. */
  editDrafts: Readonly<Record<string, EditDraft>>;
  startEditDraft(
    conversationId: string,
    messageId: string,
    content: string,
    assets?: readonly SentAsset[],
  ): void;
  clearEditDraft(conversationId: string): void;
}

export function createAiEditDraftSlice(): AiSliceCreator<AiEditDraftSlice> {
  let starts = 0;
  return (set, get) => ({
    editDrafts: {},
    startEditDraft: (conversationId, messageId, content, assets = []) =>
      set({
        editDrafts: {
          ...get().editDrafts,
          [conversationId]: {
            messageId,
            content,
            startedAt: ++starts,
            ...(assets.length > 0 && { assets }),
          },
        },
      }),
    clearEditDraft(conversationId) {
      const { [conversationId]: _, ...editDrafts } = get().editDrafts;
      set({ editDrafts });
    },
  });
}

/** The message that is being edited in the open conversation. */
export const openEditDraft = ({
  activeConversation,
  editDrafts,
}: Pick<AiChatState, 'activeConversation' | 'editDrafts'>): EditDraft | null =>
  (activeConversation && editDrafts[activeConversation.id]) ?? null;

export interface AiQuickStartSlice {
  /** The text with which the program was started. Null once a send box has shown it. */
  quickStartWords: string | null;
  handOverQuickStart(words: string | null): void;
}

export function createAiQuickStartSlice(): AiSliceCreator<AiQuickStartSlice> {
  return (set) => ({
    quickStartWords: null,
    handOverQuickStart: (quickStartWords) => set({ quickStartWords }),
  });
}

export interface AiStarterPromptSlice {
  starterPromptPick: StarterPromptPick | null;
  pickStarterPrompt(words: string): void;
}

export function createAiStarterPromptSlice(): AiSliceCreator<AiStarterPromptSlice> {
  return (set, get) => ({
    starterPromptPick: null,
    pickStarterPrompt: (words) =>
      set({ starterPromptPick: { words, pickedAt: (get().starterPromptPick?.pickedAt ?? 0) + 1 } }),
  });
}

export interface AiMessageToShowSlice {
  /** The message to which the list scrolls when its conversation is open. */
  messageToShow: { conversationId: string; messageId: string } | null;
  showMessageOnOpen(conversationId: string, messageId: string): void;
  /** Must be called when the list has scrolled to the message. */
  messageShown(): void;
  /** Forgets the message if it belongs to another conversation. */
  keepMessageToShowFor(openId: string | null): void;
}

export function createAiMessageToShowSlice(): AiSliceCreator<AiMessageToShowSlice> {
  return (set, get) => ({
    messageToShow: null,
    showMessageOnOpen: (conversationId, messageId) => set({ messageToShow: { conversationId, messageId } }),
    messageShown() {
      if (get().messageToShow) set({ messageToShow: null });
    },
    keepMessageToShowFor(openId) {
      if (get().messageToShow?.conversationId !== openId) get().messageShown();
    },
  });
}

export interface AiContinueSlice {
  /** The reply from which a Continued Conversation is being created. Only one is created at a time. */
  continuingFromId: string | null;
  setContinuingFromId(messageId: string | null): void;
}

export function createAiContinueSlice(): AiSliceCreator<AiContinueSlice> {
  return (set) => ({
    continuingFromId: null,
    setContinuingFromId: (continuingFromId) => set({ continuingFromId }),
  });
}
