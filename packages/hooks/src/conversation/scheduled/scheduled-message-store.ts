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
import { mayHaveBeenDone } from '@velmora/core/http/request-failures';
import { systemTimers, type Timers } from '@velmora/core/time/timers';
import { readScheduledMessages } from '@velmora/sync/conversation/read-scheduled-messages';
import { SCHEDULED_MESSAGE_TABLES } from '@velmora/sync/local-chat-store/chat-tables';
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { ChatEnvironment } from '../../chat/chat-environment';
import type { ConversationSend } from '../chat/send-slice';
import { readDuringVisit, type VisitStore } from '../visit/visit-store';

export const SCHEDULE_FAILED_WORDS = '無法排程這則訊息，請稍後再試';
export const SCHEDULED_CHANGE_FAILED_WORDS = '無法變更這則排程訊息，請稍後再試';
export const SCHEDULE_UNSURE_WORDS = '沒有收到回應，訊息可能已經排程，請先查看排程訊息';
export const SCHEDULED_CHANGE_UNSURE_WORDS = '沒有收到回應，變更可能已經完成';

/** How long a message whose response was lost is looked for among the synced ones, before the person is told. */
export const SCHEDULE_SYNC_WAIT_MS = 5000;

export interface ScheduleTarget {
  conversationId: string;
  /** Only set for a thread reply. */
  parentId?: string | null;
}

export type ScheduleOutcome = { scheduled: true; sendAt: string } | { scheduled: false; refusal: string };
export type ScheduledChangeOutcome = { done: true } | { done: false; refusal: string };

/** No action rejects, and none changes `messages`: its effect shows when the site's row has synced. */
export interface ScheduledMessageState extends VisitStore {
  /** The person's own, of every chat, soonest first. */
  messages: readonly ScheduledMessage[];
  schedule(target: ScheduleTarget, send: ConversationSend, sendAt: string): Promise<ScheduleOutcome>;
  edit(id: string, changes: Omit<ScheduledMessageChanges, 'sendAt'>): Promise<ScheduledChangeOutcome>;
  reschedule(id: string, sendAt: string): Promise<ScheduledChangeOutcome>;
  sendNow(id: string): Promise<ScheduledChangeOutcome>;
  remove(id: string): Promise<ScheduledChangeOutcome>;
}

export type ScheduledMessageStore = StoreApi<ScheduledMessageState>;

export function createScheduledMessageStore(
  { http, currentUser }: Pick<ChatEnvironment, 'http' | 'currentUser'>,
  timers: Pick<Timers, 'after'> = systemTimers,
): ScheduledMessageStore {
  return createStore<ScheduledMessageState>()((set, get, store) => ({
    messages: [],

    async schedule({ conversationId, parentId = null }, { content, mentions, assets = [] }, sendAt) {
      const earlier = new Set(get().messages.map(({ id }) => id));
      const isThisOne = (message: ScheduledMessage) =>
        !earlier.has(message.id) &&
        message.conversationId === conversationId &&
        message.parentId === parentId &&
        message.content === content &&
        Date.parse(message.sendAt) === Date.parse(sendAt);
      try {
        const input = { content, sendAt, parentId, mentions, assetIds: assetIdsOf(assets) };
        return { scheduled: true, sendAt: (await scheduleMessage(http, conversationId, input)).send_at };
      } catch (error) {
        if (!mayHaveBeenDone(error))
          return { scheduled: false, refusal: errorMessage(error, SCHEDULE_FAILED_WORDS) };
        const saved = await syncedMessage(store, isThisOne, timers);
        return saved
          ? { scheduled: true, sendAt: saved.sendAt }
          : { scheduled: false, refusal: SCHEDULE_UNSURE_WORDS };
      }
    },
    edit: (id, { content, mentions, removePics, removeFiles }) =>
      outcomeOf(updateScheduledMessage(http, id, { content, mentions, removePics, removeFiles })),
    reschedule: (id, sendAt) => outcomeOf(updateScheduledMessage(http, id, { sendAt })),
    sendNow: (id) => outcomeOf(sendScheduledMessageNow(http, id)),
    remove: (id) => outcomeOf(deleteScheduledMessage(http, id)),

    ...readDuringVisit(SCHEDULED_MESSAGE_TABLES, async (reader) => {
      set({ messages: await readScheduledMessages(reader.queryBuilder(), currentUser.id) });
    }),
  }));
}

/** Resolves to null when the message does not sync in time. */
async function syncedMessage(
  store: Pick<ScheduledMessageStore, 'getState' | 'subscribe'>,
  isWanted: (message: ScheduledMessage) => boolean,
  timers: Pick<Timers, 'after'>,
): Promise<ScheduledMessage | null> {
  const ends: (() => void)[] = [];
  const synced = new Promise<ScheduledMessage | null>((resolve) => {
    const look = () => {
      const found = store.getState().messages.find(isWanted);
      if (found) resolve(found);
    };
    ends.push(
      store.subscribe(look),
      timers.after(SCHEDULE_SYNC_WAIT_MS, () => resolve(null)),
    );
    look();
  });
  return synced.finally(() => ends.forEach((end) => end()));
}

async function outcomeOf(change: Promise<unknown>): Promise<ScheduledChangeOutcome> {
  try {
    await change;
    return { done: true };
  } catch (error) {
    const words = mayHaveBeenDone(error) ? SCHEDULED_CHANGE_UNSURE_WORDS : SCHEDULED_CHANGE_FAILED_WORDS;
    return { done: false, refusal: errorMessage(error, words) };
  }
}
