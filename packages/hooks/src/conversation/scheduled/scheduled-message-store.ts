/*
 * Keeps the person's scheduled messages and sends changes of them to the site. The list comes only
 * from synced rows, which are read during a visit, while each action sends a request and reports
 * its result as a value. Both sides share `readSynced`: a visit sets it, and `schedule` and
 * `sendNow` pass it on so that a request can look for its message among the synced rows.
 */
import { assetIdsOf } from '@velmora/core/conversation/message-attachments';
import type { ScheduledMessage } from '@velmora/core/conversation/scheduled/scheduled-message';
import {
  deleteScheduledMessage,
  scheduleMessage,
  sendScheduledMessageNow,
  updateScheduledMessage,
  type ScheduledMessageChanges,
} from '@velmora/core/conversation/scheduled/scheduled-message-requests';
import { errorMessage } from '@velmora/core/http/failure-lines';
import { readScheduledMessages } from '@velmora/sync/conversation/read-scheduled-messages';
import { SCHEDULED_MESSAGE_TABLES } from '@velmora/sync/local-chat-store/chat-tables';
import { hasSyncedOnce } from '@velmora/sync/local-chat-store/first-sync';
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { ChatParts } from '../../chat/chat-parts';
import type { ConversationSend } from '../chat/send-slice';
import { readDuringVisit, type VisitStore } from '../visit/visit-store';

export const SCHEDULE_FAILED_WORDS = '無法排程這則訊息，請稍後再試';
export const SCHEDULED_CHANGE_FAILED_WORDS = '無法變更這則排程訊息，請稍後再試';
export const SCHEDULE_UNSURE_WORDS = '沒有收到回應，訊息可能已經排程。請先看看排程訊息的清單。';

export interface ScheduleTarget {
  conversationId: string;
  /** Only set for a reply in a thread. */
  parentId?: string | null;
}

export type ScheduleOutcome = { scheduled: true; sendAt: string } | { scheduled: false; refusal: string };
export type ScheduledChangeOutcome = { done: true } | { done: false; refusal: string };

/**
 * The functions never reject. They do not change `messages` either, which is updated when the row on the site has
 * synced.
 */
export interface ScheduledMessageState extends VisitStore {
  /** The person's own scheduled messages in all chats, sorted by their time. */
  messages: readonly ScheduledMessage[];
  /** False until the first sync. */
  isKnown: boolean;
  schedule(target: ScheduleTarget, send: ConversationSend, sendAt: string): Promise<ScheduleOutcome>;
  /**
   * The time is left out here, because `reschedule` changes it.
   */
  edit(id: string, changes: Omit<ScheduledMessageChanges, 'sendAt'>): Promise<ScheduledChangeOutcome>;
  reschedule(id: string, sendAt: string): Promise<ScheduledChangeOutcome>;
  sendNow(id: string): Promise<ScheduledChangeOutcome>;
  remove(id: string): Promise<ScheduledChangeOutcome>;
}

export type ScheduledMessageStore = StoreApi<ScheduledMessageState>;

export function createScheduledMessageStore({
  http,
  currentUser,
}: Pick<ChatParts, 'http' | 'currentUser'>): ScheduledMessageStore {
  /** Reads the newest rows, also after the visit has ended, because a request may only then look for its message. */
  let readSynced = async (): Promise<ScheduledMessage[]> => [];

  return createStore<ScheduledMessageState>()((set) => ({
    messages: [],
    isKnown: false,

    async schedule({ conversationId, parentId = null }, { content, mentions, assets = [] }, sendAt) {
      try {
        const input = { content, sendAt, parentId, mentions, assetIds: assetIdsOf(assets) };
        // The arrow function looks up `readSynced` when it is called, so it uses the reader of the
        // latest visit even if that visit began after the request.
        const saved = await scheduleMessage(http, conversationId, input, () => readSynced());
        // The time comes from the saved row, not from the argument.
        return { scheduled: true, sendAt: saved.send_at };
      } catch (error) {
        // The last words are for a request that may have reached the site although no response
        // came. Telling the person to try again could then schedule the message twice.
        const refusal = errorMessage(error, SCHEDULE_FAILED_WORDS, SCHEDULE_UNSURE_WORDS);
        return { scheduled: false, refusal };
      }
    },
    edit: (id, { content, mentions, removePics, removeFiles }) =>
      outcomeOf(updateScheduledMessage(http, id, { content, mentions, removePics, removeFiles })),
    reschedule: (id, sendAt) => outcomeOf(updateScheduledMessage(http, id, { sendAt })),
    // The last argument tells whether the message has left the synced rows. With rows a and b, the
    // check for a is false, and once only b is left it is true. An empty list also gives true.
    sendNow: (id) =>
      outcomeOf(
        sendScheduledMessageNow(http, id, async () => (await readSynced()).every((each) => each.id !== id)),
      ),
    remove: (id) => outcomeOf(deleteScheduledMessage(http, id)),

    ...readDuringVisit(SCHEDULED_MESSAGE_TABLES, async (reader) => {
      // Assigned before the read and not reset when the visit ends, so a request still running can
      // use it.
      readSynced = () => readScheduledMessages(reader.queryBuilder(), currentUser.id);
      const messages = await readSynced();
      // Both are set together, so an empty list with `isKnown` true means that nothing is
      // scheduled, and with false that the rows may still be missing.
      set({ messages, isKnown: hasSyncedOnce(reader.powerSync()) });
    }),
  }));
}

/**
 * Turns a request that has already started into an outcome. The response itself is dropped,
 * because the changed row arrives by sync, and a rejection becomes words for the person.
 */
async function outcomeOf(change: Promise<unknown>): Promise<ScheduledChangeOutcome> {
  try {
    await change;
    return { done: true };
  } catch (error) {
    return { done: false, refusal: errorMessage(error, SCHEDULED_CHANGE_FAILED_WORDS) };
  }
}
