import { DRAFT_CONVERSATION_ID } from '@velmora/core/ai-agent/conversation/ai-conversation';
import { type ConversationMode, MODE_ON_ENTRY } from '@velmora/core/ai-agent/send-box/task-mode';
import type { Conversation } from '@velmora/core/conversation/conversation';
import type { AiSliceCreator } from './ai-chat-state';

/** What is on screen: an open conversation, the draft of a new one, a wait for a connection, or nothing. */
interface OnScreen {
  activeConversation: Conversation | null;
  isDraft: boolean;
  /** The conversation that will open once the device is online again. */
  awaitingConnection: string | null;
  /** The conversation that a visit's entry still looks for. The draft stands in its place until it is found. */
  lookedFor: string | null;
  conversationMode: ConversationMode;
}

/** Each conversation has a send box of its own, whose words and attachments wait there while another is open. */
interface SendBoxes {
  draftBox: string;
  /** How often the person has asked for a new conversation. */
  draftsBegun: number;
  /** A conversation that was made from the draft keeps the draft's box, which may hold the next message by then. */
  boxesFromDraft: Readonly<Record<string, string>>;
}

export interface AiConversationSlice extends OnScreen, SendBoxes {
  /** Whether the AI works on a reply of the conversation on screen, whichever device asked for it. */
  aiProcessing: boolean;
  setDraft(isDraft: boolean): void;
  startDraft(): void;
  lookFor(conversationId: string | null): void;
  awaitConnection(conversationId: string): void;
  setConversationMode(mode: ConversationMode): void;
  setAiProcessing(on: boolean): void;
  /** Also takes a newer copy of the conversation that is open. */
  setActiveConversation(conversation: Conversation | null): void;
  openCreatedConversation(conversation: Conversation): void;
  clearActiveConversation(): void;
  /** Opens a conversation and marks it read. */
  selectConversation(conversation: Conversation | null): Promise<void>;
}

export function createAiConversationSlice(): AiSliceCreator<AiConversationSlice> {
  return (set, get) => ({
    ...DRAFT,
    draftBox: `${DRAFT_CONVERSATION_ID}0`,
    draftsBegun: 0,
    boxesFromDraft: {},
    aiProcessing: false,

    setDraft: (isDraft) =>
      set(isDraft ? { isDraft, conversationMode: MODE_ON_ENTRY, awaitingConnection: null } : { isDraft }),

    startDraft() {
      // A first message that failed stays on the draft. Asking for a new conversation from there clears it.
      if (conversationOnScreen(get()) === DRAFT_CONVERSATION_ID)
        get().dropUnsavedMessages(DRAFT_CONVERSATION_ID);
      set(({ draftsBegun }) => ({ ...DRAFT, draftsBegun: draftsBegun + 1 }));
    },

    lookFor: (lookedFor) => set({ lookedFor }),
    awaitConnection: (conversationId) =>
      set({ ...DRAFT, isDraft: false, awaitingConnection: conversationId }),
    setConversationMode: (conversationMode) => set({ conversationMode }),
    setAiProcessing: (aiProcessing) => set({ aiProcessing }),

    setActiveConversation(conversation) {
      if (!conversation) return get().clearActiveConversation();
      const { activeConversation, conversationMode } = get();
      set({
        ...openingOf(conversation),
        ...(conversation.id === activeConversation?.id && { conversationMode }),
      });
    },

    openCreatedConversation: (conversation) => set(openingOf(conversation)),
    clearActiveConversation: () => set({ activeConversation: null, conversationMode: MODE_ON_ENTRY }),

    async selectConversation(conversation) {
      if (!conversation || conversation.id === get().activeConversation?.id) return;
      set(openingOf(conversation));
      await get().markOpenConversationRead();
    },
  });
}

/** The open conversation's id, the draft's id, or null when neither is on screen. */
export function conversationOnScreen({
  activeConversation,
  isDraft,
}: Pick<OnScreen, 'activeConversation' | 'isDraft'>): string | null {
  return activeConversation?.id ?? (isDraft ? DRAFT_CONVERSATION_ID : null);
}

/** Names the send box of what is on screen. */
export function sendBoxOnScreen({
  activeConversation,
  lookedFor,
  draftBox,
  boxesFromDraft,
}: Pick<OnScreen, 'activeConversation' | 'lookedFor'> & SendBoxes): string {
  const id = activeConversation?.id ?? lookedFor;
  return id === null ? draftBox : (boxesFromDraft[id] ?? id);
}

/** Tells one draft from the next. */
export type SentDraft = Pick<SendBoxes, 'draftBox' | 'draftsBegun'>;

export const isStillOnDraft = (state: OnScreen & SendBoxes, { draftBox, draftsBegun }: SentDraft): boolean =>
  conversationOnScreen(state) === DRAFT_CONVERSATION_ID &&
  state.draftBox === draftBox &&
  state.draftsBegun === draftsBegun;

/**
 * A conversation opens only while the very draft that it was made from is on screen. The person may have moved on, also
 * to a draft for another Environment, whose words are not meant for this conversation.
 */
export function createdConversationOpening(
  conversation: Conversation,
  state: OnScreen & SendBoxes,
  sent: SentDraft,
): Partial<OnScreen & SendBoxes> {
  if (!isStillOnDraft(state, sent)) return {};
  const boxesFromDraft = { ...state.boxesFromDraft, [conversation.id]: state.draftBox };
  return {
    ...openingOf(conversation),
    boxesFromDraft,
    draftBox: `${DRAFT_CONVERSATION_ID}${Object.keys(boxesFromDraft).length}`,
  };
}

const DRAFT: OnScreen = {
  activeConversation: null,
  isDraft: true,
  awaitingConnection: null,
  lookedFor: null,
  conversationMode: MODE_ON_ENTRY,
};

function openingOf(conversation: Conversation): OnScreen {
  return { ...DRAFT, activeConversation: conversation, isDraft: false };
}
