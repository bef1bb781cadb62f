import {
  storedToolApproval,
  type ToolApprovalAnswer,
  type ToolApprovalDecision,
} from '@velmora/core/ai-agent/approval/tool-approval';
import { asksForTheTaskSwitch } from '@velmora/core/ai-agent/approval/tool-approval-request';
import { pickedOrDefaultEnvironment } from '@velmora/core/ai-agent/environments/default-environment';
import { streamToolApproval } from '@velmora/core/ai-agent/requests/reply-stream-requests';
import { answerTaskToolApproval } from '@velmora/core/ai-agent/requests/task-requests';
import type { Message } from '@velmora/core/conversation/message';
import { safeJsonParse } from '@velmora/core/conversation/metadata';
import { NO_RESPONSE_WORDS } from '@velmora/core/http/failure-lines';
import { textOrNull } from '@velmora/core/text/text-or-null';
import { systemTimers } from '@velmora/core/time/timers';
import { waitForTable } from '@velmora/sync/local-chat-store/wait-for-local-rows';
import type { AiChatParts } from '../ai-chat-parts';
import { NO_PLACES, rememberStartedTask, type TaskPlaces, thisComputerIdOf } from '../sends/send-fields';
import { replyOverlay } from '../sends/send-overlay';
import { openStartedTask } from '../sends/send-slice';
import type { AiSliceCreator } from '../store/ai-chat-state';

export const ANSWER_NOT_SENT_WORDS = '沒有送出去，請再試一次。';

const LATE_ROW_WAIT_MS = 15_000;

export interface ToolApprovalMemory {
  /** Set as soon as the person answers, so that no second answer is sent. */
  decision: ToolApprovalDecision | null;
  /** The words to show if the last answer was refused or did not reach the site. */
  refusal: string | null;
}

export interface AiToolApprovalSlice {
  /** The key is the id of the paused row. */
  toolApprovalMemory: Readonly<Record<string, ToolApprovalMemory>>;
  rememberToolApproval(pausedRowId: string, memory: ToolApprovalMemory): void;
  /**
   * For Chat Mode, where the rest of the reply streams after the answer. Returns the row of the reply, if there is one.
   */
  decideToolApproval(
    conversationId: string,
    message: Message,
    decision: ToolApprovalDecision,
  ): Promise<Message | null>;
  /** For a Task Conversation, where nothing streams. The Subtask that asked continues in the background. */
  decideTaskToolApproval(conversationId: string, message: Message, answer: ToolApprovalAnswer): Promise<void>;
}

export function createAiToolApprovalSlice(parts: AiChatParts): AiSliceCreator<AiToolApprovalSlice> {
  const { http, timers = systemTimers } = parts;

  return (set, get) => {
    /** Returns false, without remembering it, if no answer may be sent now. */
    const rememberDecision = (rowId: string, decision: ToolApprovalDecision) => {
      if (get().toolApprovalMemory[rowId]?.decision || !get().online) return false;
      get().rememberToolApproval(rowId, { decision, refusal: null });
      return true;
    };

    const placesOfApproval = async (conversationId: string, paused: Message): Promise<TaskPlaces> => {
      const startsTask = asksForTheTaskSwitch(paused.toolApproval ?? storedToolApproval(paused));
      const [environment, computerId] = await Promise.all([
        startsTask ? pickedOrDefaultEnvironment(parts, get().pickedEnvironments[conversationId]) : null,
        thisComputerIdOf(parts),
      ]);
      return { environment, computerId };
    };

    return {
      toolApprovalMemory: {},

      rememberToolApproval: (pausedRowId, memory) =>
        set({ toolApprovalMemory: { ...get().toolApprovalMemory, [pausedRowId]: memory } }),

      async decideToolApproval(conversationId, message, decision) {
        const rowId = pausedRowIdOf(message);
        if (!rememberDecision(rowId, decision)) return null;

        const { overlay, aiClientId } = replyOverlay(
          parts,
          conversationId,
          [rowId],
          textOrNull(message.metadata?.model),
        );
        const refusals: (string | null)[] = [];
        let places = NO_PLACES;
        const { aiMessage, failure, conversation } = await get().runStream({
          overlay,
          onConversation: openStartedTask,
          onError: (sentence) => refusals.push(sentence),
          ...(decision === 'approve' && {
            prepare: async () => void (places = await placesOfApproval(conversationId, message)),
          }),
          open(signal) {
            const fields = {
              ai_client_id: aiClientId,
              decision,
              browser_computer_id: places.computerId,
              work_folder_id: places.environment?.id,
            };
            return streamToolApproval(http, conversationId, rowId, fields, signal);
          },
        });
        rememberStartedTask(get(), conversation, places.environment);

        if (refusals.length > 0 && !aiMessage) {
          const refusal =
            refusals.at(-1) ?? (failure === 'unsure' ? NO_RESPONSE_WORDS : ANSWER_NOT_SENT_WORDS);
          get().rememberToolApproval(rowId, { decision: null, refusal });
        }
        return aiMessage;
      },

      async decideTaskToolApproval(conversationId, message, answer) {
        const rowId = pausedRowIdOf(message);
        if (!rememberDecision(rowId, answer.decision)) return;

        const database = get().localChatStore()?.powerSync() ?? null;
        const isAnswered = async () => {
          const question = 'SELECT metadata FROM ai_messages WHERE id = ?';
          const [row] = (await database?.getAll<{ metadata: string | null }>(question, [rowId])) ?? [];
          return !!row && storedToolApproval({ metadata: safeJsonParse(row.metadata) })?.status !== 'pending';
        };
        let tries = 0;
        const look = Object.assign(isAnswered, { prepare: async () => void (tries += 1) });
        const outcome = await get().whileSending(conversationId, () =>
          answerTaskToolApproval(http, conversationId, rowId, answer, look),
        );
        if (outcome.ok) return;
        if (tries > 1 || outcome.unsure) {
          // The site refuses a second answer, so the first one may have arrived although its row has not synced yet.
          const stop = new AbortController();
          const cancelTimer = timers.after(LATE_ROW_WAIT_MS, () => stop.abort());
          await waitForTable(database, 'ai_messages', isAnswered, stop.signal).catch(() => stop.abort());
          cancelTimer();
          if (!stop.signal.aborted) return;
        }
        get().rememberToolApproval(rowId, {
          decision: null,
          refusal: outcome.refusal ?? ANSWER_NOT_SENT_WORDS,
        });
      },
    };
  };
}

/** A reply can be answered while the page still shows its own copy of it, whose id differs from that of the row. */
export function pausedRowIdOf(message: Message): string {
  return message.realId ?? message.id;
}
