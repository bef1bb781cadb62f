import { ENDED_SUBTASK_STATES } from '@velmora/core/ai-agent/task/task-rows';
import type { Site } from '../../../kit/site';
import { writeBusy } from './busy-marks';
import { closeQuestion } from './questions';
import { taskBoardOf } from './task-board';

/**
 * Must be called after the jobs of a conversation have ended or were interrupted. Corrects the rows that still say that
 * something is running or waiting.
 */
export function markConversationIdle(site: Site, conversationId: string): void {
  const { tables } = site;
  const board = taskBoardOf(site, conversationId);
  for (const { id, state } of tables.ai_task_subtasks.where({ conversation_id: conversationId }))
    if (!ENDED_SUBTASK_STATES.some((ended) => ended === state)) board.moveSubtask(id, 'failed');
  for (const { id } of tables.ai_messages.where({ conversation_id: conversationId }))
    closeQuestion(site, id, 'abandoned');
  for (const { id } of tables.pointCharges.where({ conversationId, status: 'open' }))
    tables.pointCharges.patch(id, { status: 'abandoned' });
  writeBusy(site, conversationId, false);
}

/**
 * Called when the site starts. Jobs are not stored, so those that ran when the site last stopped will never end by
 * themselves.
 */
export function cleanUpInterruptedJobs(site: Site): void {
  for (const { id, conversationId } of site.tables.aiRuns.all()) {
    markConversationIdle(site, conversationId);
    site.tables.aiRuns.remove(id);
  }
}
