/*
 * Holds the Scheduled Work rows of one conversation and switches single rows on or off. Reads go
 * through the read slice, which also keeps `conversationId`. A switch changes its row only after
 * the site has accepted it. Because the person may have moved on during the request, the
 * conversation is compared before and after the wait, and this decides whether the result goes
 * into the store or is reported elsewhere.
 */
import { readAiConversationScheduledWork } from '@velmora/core/ai-agent/scheduled-work/conversation-scheduled-work';
import type { ScheduledWorkRow } from '@velmora/core/ai-agent/scheduled-work/scheduled-work-endpoints';
import {
  lateScheduledWorkChanges,
  switchScheduledWork,
  withWorkSwitched,
} from '@velmora/core/ai-agent/scheduled-work/switch-scheduled-work';
import { NO_RESPONSE_WORDS } from '@velmora/core/http/failure-lines';
import { lateRefusalOf } from '@velmora/core/settings/settings-words';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { AiChatParts } from '../ai-chat-parts';
import { createPartReadSlice, type PartReadSlice } from './part-read-slice';

interface Shown {
  rows: readonly ScheduledWorkRow[];
  switchFailure: string | null;
}

export interface ScheduledWorkState extends PartReadSlice, Shown {
  /** `isShown` tells whether the list is still on the screen. If not, a refusal is shown in a toast. */
  switchActive(workflowId: string, on: boolean, isShown: () => boolean): Promise<void>;
}

export type ScheduledWorkStore = StoreApi<ScheduledWorkState>;

/** The Scheduled Work that posts to one conversation. */
export function createScheduledWorkStore({
  http,
  connectivity,
}: Pick<AiChatParts, 'http' | 'connectivity'>): ScheduledWorkStore {
  const nothing: Shown = { rows: [], switchFailure: null };
  /** Whether the last switch got no response. The next read shows what the site has. */
  let isUnsure = false;
  const reading = createPartReadSlice(connectivity, {
    nothing,
    async read(conversationId) {
      const rows = await readAiConversationScheduledWork(http, conversationId);
      // If the last switch got a definite answer, `switchFailure` is left out. A refusal of one
      // row therefore survives the read that a successful switch of another row starts.
      return rows && { rows, ...(isUnsure && { switchFailure: null }) };
    },
  });

  return createStore<ScheduledWorkState>()((set, get, store) => ({
    ...reading(set, get, store),
    ...nothing,

    async switchActive(workflowId, on, isShown) {
      const { conversationId, rows } = get();
      if (conversationId === null || !connectivity.isOnline()) return;
      set({ switchFailure: null });
      const { failure } = await switchScheduledWork(http, rows, workflowId, on);
      const isOpen = get().conversationId === conversationId;
      if (failure !== null && !(isOpen && isShown())) {
        // `rows` is from before the request. By now the store may hold the rows of another
        // conversation, where this name would not be found.
        const name = rows.find((row) => row.workflow_id === workflowId)?.name ?? '';
        pageUnsavedWork.offerTypedText('', lateRefusalOf(name, failure));
      }
      if (failure === null && !isShown()) lateScheduledWorkChanges.tell();
      // The lines below write to the store, so a result for a conversation that is no longer open
      // ends here.
      if (!isOpen) return;
      isUnsure = failure === NO_RESPONSE_WORDS;
      // Another change or a read may have changed the rows meanwhile.
      if (failure === null) set({ rows: withWorkSwitched(get().rows, workflowId, on) });
      else set({ switchFailure: failure });
      // A refusal is a definite answer and changes no row, so it needs no new read.
      if (failure === null || isUnsure) await get().load(conversationId);
    },
  }));
}
