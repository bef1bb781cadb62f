import { DRAFT_CONVERSATION_ID } from '@velmora/core/ai-agent/conversation/ai-conversation';
import { type ConversationMode, MODE_ON_ENTRY } from '@velmora/core/ai-agent/send-box/task-mode';
import type { Conversation } from '@velmora/core/conversation/conversation';
import type { AiSliceCreator } from './ai-chat-state';
import type { AiEnvironmentSlice } from './environment-slice';

/**
 * What is on screen: an open conversation, the draft of a new one, a conversation that waits for a connection, or
 * nothing.
 */
interface OnScreen {
  activeConversation: Conversation | null;
  isDraft: boolean;
  /** The id of the conversation that will open once the device is online again. */
  awaitingConnection: string | null;
  /** The id of the conversation that is being looked for when a visit begins. The draft is shown until it is found. */
  lookedFor: string | null;
  conversationMode: ConversationMode;
}

/** Each conversation has its own send box, whose text and attachments are kept while another one is open. */
interface SendBoxes {
  draftBox: string;
  /** The number of the present draft among all that were started, because they have the same id. */
  draftsBegun: number;
  /**
   * The draft's send box for each conversation that was created from one. It may already contain the next message, so
   * the conversation keeps using it. If a draft was left before its conversation existed, its box is both key and value.
   */
  boxesFromDraft: Readonly<Record<string, string>>;
  /**
   * The conversations whose draft was no longer on screen when the site named them. The person may have opened them from
   * the list by then, so they have a box of their own, which takes over what is in the draft's.
   */
  namedElsewhere: readonly string[];
  /** The send boxes of the drafts that were left and did not become a conversation. */
  refusedBoxes: readonly string[];
  /** The send box of the last conversation that was looked for and does not exist. */
  missingBox: string | null;
}

export interface AiConversationSlice extends OnScreen, SendBoxes {
  /** Whether the AI is working on a reply of the open conversation, also if it was requested on another device. */
  aiProcessing: boolean;
  setDraft(isDraft: boolean): void;
  /**
   * Each Environment of the Coding App has its own draft, so that text for one is never sent to the agent in another.
   */
  startDraft(environmentId?: string): void;
  setLookedFor(conversationId: string | null): void;
  /** Must be called if a conversation that was looked for does not exist. */
  reportMissing(conversationId: string): void;
  /** Must be called if the first message of a draft was not sent. */
  draftRefused(sent: SentDraft & Pick<AiEnvironmentSlice, 'pickedEnvironments'>): void;
  /** Shows that the conversation opens once the device is online again. */
  awaitConnection(conversationId: string): void;
  setConversationMode(mode: ConversationMode): void;
  setAiProcessing(on: boolean): void;
  /** Also used to update the open conversation with a newer copy. */
  setActiveConversation(conversation: Conversation | null): void;
  clearActiveConversation(): void;
  /** Opens a conversation and marks it as read. */
  selectConversation(conversation: Conversation | null): Promise<void>;
}

export function createAiConversationSlice(): AiSliceCreator<AiConversationSlice> {
  let draftsBegun = 0;
  return (set, get) => ({
    ...DRAFT,
    draftBox: draftBoxOf('', {}),
    draftsBegun: 0,
    boxesFromDraft: {},
    namedElsewhere: [],
    refusedBoxes: [],
    missingBox: null,
    aiProcessing: false,

    setDraft: (isDraft) =>
      set(isDraft ? { isDraft, conversationMode: MODE_ON_ENTRY, awaitingConnection: null } : { isDraft }),

    startDraft(environmentId = '') {
      // A first message that failed stays on the draft until the person starts a new conversation.
      if (conversationOnScreen(get()) === DRAFT_CONVERSATION_ID)
        get().dropUnsavedMessages(DRAFT_CONVERSATION_ID);
      // The Environment that was picked belongs to the task that is being started. In the Coding App, the address names
      // it.
      if (get().leaveDraftBehind() && environmentId === '')
        get().forgetDraftEnvironment(DRAFT_CONVERSATION_ID);
      draftsBegun++;
      set(({ boxesFromDraft }) => ({
        ...DRAFT,
        draftsBegun,
        draftBox: draftBoxOf(environmentId, boxesFromDraft),
      }));
    },

    setLookedFor: (lookedFor) => set({ lookedFor }),
    reportMissing: (conversationId) =>
      set((state) => ({
        missingBox: boxOf(conversationId, state),
        ...(state.lookedFor === conversationId && { lookedFor: null }),
      })),
    draftRefused: (sent) =>
      set((state) =>
        isLeftBehind(state, sent)
          ? {
              refusedBoxes: [...state.refusedBoxes, sent.draftBox],
              // The next draft gets the message that was not sent, and its Environment unless another one was picked.
              pickedEnvironments: {
                [DRAFT_CONVERSATION_ID]: sent.pickedEnvironments[DRAFT_CONVERSATION_ID] ?? null,
                ...state.pickedEnvironments,
              },
            }
          : {},
      ),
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

    clearActiveConversation: () => set({ activeConversation: null, conversationMode: MODE_ON_ENTRY }),

    async selectConversation(conversation) {
      if (!conversation || conversation.id === get().activeConversation?.id) return;
      set(openingOf(conversation));
      await get().markOpenConversationRead();
    },
  });
}

/** Returns the id of the open conversation or of the draft. Null if neither is on screen. */
export function conversationOnScreen({
  activeConversation,
  isDraft,
}: Pick<OnScreen, 'activeConversation' | 'isDraft'>): string | null {
  return activeConversation?.id ?? (isDraft ? DRAFT_CONVERSATION_ID : null);
}

/** The key of the send box that is on screen. */
export function sendBoxOnScreen(
  state: Pick<OnScreen, 'activeConversation' | 'lookedFor'> & SendBoxes,
): string {
  const id = state.activeConversation?.id ?? state.lookedFor;
  return id === null ? state.draftBox : boxOf(id, state);
}

const boxOf = (id: string, { boxesFromDraft, namedElsewhere }: SendBoxes) =>
  (!namedElsewhere.includes(id) && boxesFromDraft[id]) || id;

/**
 * The keys of the send boxes whose messages move to the one on screen. A person may type while the conversation in the
 * address is looked for. If it does not exist, the draft is shown instead, and gets what they have typed. It also gets
 * what was written in an earlier draft that the site has refused.
 */
export function sendBoxesToTakeOver({
  activeConversation: open,
  boxesFromDraft,
  namedElsewhere,
  isDraft,
  lookedFor,
  missingBox,
  refusedBoxes,
  draftBox,
}: OnScreen & SendBoxes): readonly string[] {
  if (open && namedElsewhere.includes(open.id)) return [boxesFromDraft[open.id]!];
  if (!isDraft || lookedFor !== null) return [];
  const environmentId = environmentOfBox(draftBox);
  const refused = refusedBoxes.filter((box) => isDraftFor({ draftBox: box }, environmentId));
  return missingBox === null ? refused : [missingBox, ...refused];
}

/** Identifies one draft, because all drafts have the same id. */
export type SentDraft = Pick<SendBoxes, 'draftBox' | 'draftsBegun'>;

export const isStillOnDraft = (state: OnScreen & SendBoxes, { draftBox, draftsBegun }: SentDraft): boolean =>
  conversationOnScreen(state) === DRAFT_CONVERSATION_ID &&
  state.draftBox === draftBox &&
  state.draftsBegun === draftsBegun;

/** Whether the person has begun another draft while the first message of this one was being sent. */
export const isLeftBehind = ({ boxesFromDraft }: SendBoxes, { draftBox }: SentDraft): boolean =>
  draftBox in boxesFromDraft;

/**
 * Opens the conversation only if the draft from which it was created is still on screen. Otherwise it stays as it is, but
 * gets what the person has typed in that draft after the first message.
 */
export function createdConversationOpening(
  conversation: Conversation,
  state: OnScreen & SendBoxes,
  sent: SentDraft,
): Partial<OnScreen & SendBoxes> {
  // The site names it again if it becomes a task.
  if (state.boxesFromDraft[conversation.id]) return {};
  const { [sent.draftBox]: _, ...others } = state.boxesFromDraft;
  const boxesFromDraft = { ...others, [conversation.id]: sent.draftBox };
  return {
    ...(isStillOnDraft(state, sent)
      ? openingOf(conversation)
      : { namedElsewhere: [...state.namedElsewhere, conversation.id] }),
    boxesFromDraft,
    draftBox: draftBoxOf(environmentOfBox(state.draftBox), boxesFromDraft),
  };
}

const draftBoxPrefixOf = (environmentId: string) => `${DRAFT_CONVERSATION_ID}${environmentId} `;

const environmentOfBox = (draftBox: string) => draftBox.slice(DRAFT_CONVERSATION_ID.length).split(' ')[0]!;

/** Whether the draft belongs to the Environment. While a conversation is open, this is the next draft. */
export const isDraftFor = ({ draftBox }: Pick<SendBoxes, 'draftBox'>, environmentId: string): boolean =>
  environmentOfBox(draftBox) === environmentId;

/** Once the first message of a draft is being sent, the next draft in the same Environment gets another send box. */
function draftBoxOf(environmentId: string, boxesFromDraft: SendBoxes['boxesFromDraft']): string {
  const prefix = draftBoxPrefixOf(environmentId);
  const taken = Object.values(boxesFromDraft);
  let count = 0;
  while (taken.includes(prefix + count)) count++;
  return prefix + count;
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
