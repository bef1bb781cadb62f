import { randomUUID } from 'node:crypto';
import { JobFailure } from './job-failure';
import { openReply, type Reply, type ReplyEnd, type ReplyStream } from './reply';
import type { Run } from './run';
import { taskBoardOf } from './task-board';
import { REJECTED, type ToolQuestion, type ToolUse, type Work } from './work';

const QUESTION_SECONDS = 30 * 60;

/*
 * A job is one async function from its prompt to its end, however many messages and streams that takes:
 *
 *   prompt ─ reply 1 … a question ┆ (the job waits) ┆ the answer ─ reply 2 … complete
 *            first stream                             in Chat Mode, a second stream
 */

/** Runs the function of a job or of one Subtask, and ends its last reply. Throws the error that ended the function. */
export async function perform(
  run: Run,
  body: (work: Work) => Promise<void>,
  { stream, subtaskId }: { stream?: ReplyStream; subtaskId?: string } = {},
): Promise<void> {
  const replies = createReplies(run, subtaskId);
  const stop = () => replies.end('stopped');
  // Saves the unfinished reply at once, so that it comes before the new prompt that stopped it.
  run.signal.addEventListener('abort', stop);
  try {
    replies.open(stream);
    run.signal.throwIfAborted();
    await body(createWork(run, replies, subtaskId));
    replies.end('complete');
  } catch (error) {
    if (run.signal.aborted) stop();
    else if (!subtaskId) tellFailure(replies, error instanceof JobFailure ? error.message : '網站發生錯誤。');
    else replies.end('complete');
    throw error;
  } finally {
    run.signal.removeEventListener('abort', stop);
  }
}

type Replies = ReturnType<typeof createReplies>;

/** The messages that a job or one Subtask writes, one after the other. */
function createReplies(run: Run, subtaskId: string | undefined) {
  let current: Reply | null = null;

  const open = (stream?: ReplyStream): Reply => {
    if (stream) run.streamIds.add(stream.id);
    const endBusy = subtaskId ? undefined : run.markBusy();
    return (current = openReply(run.site, {
      conversationId: run.request.conversationId,
      title: run.title,
      modelRun: run.modelRun,
      metadata: run.request.metadata ?? {},
      kindLabel: subtaskId ? '子任務' : run.isTask ? '規劃' : '對話回覆',
      stream,
      onEnd() {
        current = null;
        endBusy?.();
      },
    }));
  };

  return {
    open,
    current(): Reply {
      run.signal.throwIfAborted();
      return current ?? open();
    },
    end: (how: ReplyEnd) => current?.end(how),
  };
}

/** Reports a failure: as an error event if the reply is streamed, and otherwise as a message. */
function tellFailure(replies: Replies, message: string): void {
  const reply = replies.current();
  if (reply.events) reply.emit('error', { message });
  else reply.emit('text', { text: `${paragraphBreakIn(reply)}${message}` });
  reply.end(reply.events ? 'failed' : 'complete');
}

function createWork(run: Run, replies: Replies, subtaskId: string | undefined): Work {
  const { site, request, signal } = run;
  const { conversationId } = request;
  const conversation = () => site.tables.ai_conversations.get(conversationId)!;
  const board = taskBoardOf(site, conversationId);
  const pause = (ms: number) => site.pause(ms, signal);

  async function trickle(text: string, send: (piece: string) => void): Promise<void> {
    if (!replies.current().events) return send(text);
    const characters = Array.from(text);
    const size = Math.max(3, Math.ceil(characters.length / 80));
    for (let at = 0; at < characters.length; at += size) {
      await pause(25);
      send(characters.slice(at, at + size).join(''));
    }
  }

  /** Ends the reply with a question, and goes on in a new one once it is answered. */
  async function ask(
    { name, label, arguments: given = {} }: ToolUse,
    question: ToolQuestion,
  ): Promise<boolean> {
    if (!run.isTask && !request.mayAsk) return false;
    const { expiresInSeconds = QUESTION_SECONDS, ...about } = question;
    const asked = {
      requests: [{ id: randomUUID(), name, label, arguments: given, ...about }],
      expires_at: site.ago(-expiresInSeconds / 60),
    };
    const reply = replies.current();
    reply.emit('tool_approval_request', asked);
    reply.addMetadata({ tool_approval: { status: 'pending', ...asked, subtask_id: subtaskId } });
    reply.end('paused');
    if (subtaskId) board.moveSubtask(subtaskId, 'awaiting_approval');

    const answer = await run.questions.wait(reply.id, expiresInSeconds * 1000, signal);
    if (!answer) run.stop();
    signal.throwIfAborted();
    if (subtaskId) board.moveSubtask(subtaskId, 'running');
    replies.open(answer!.stream);
    return answer!.isApproved;
  }

  const work: Work = {
    site,
    request,
    conversationId,
    personId: run.personId,
    conversation,
    subtaskId,
    signal,
    pause,
    board,
    reply: replies.current,

    async think(text) {
      const reply = replies.current();
      reply.emit('reasoning', { type: 'start' });
      await trickle(text, (content) => reply.emit('reasoning', { type: 'delta', content }));
      await pause(500);
      reply.emit('reasoning', { type: 'end' });
    },

    async say(markdown) {
      const reply = replies.current();
      await trickle(paragraphBreakIn(reply) + run.takeOpening() + markdown, (text) =>
        reply.emit('text', { text }),
      );
    },

    async useTool(tool, carryOut) {
      const { name, label, subject } = tool;
      const announced = replies.current();
      const call = { name, label, subject, arguments: JSON.stringify(tool.arguments ?? {}) };
      let position = announced.nextPosition();
      announced.emit('tool_call', { ...call, position });

      const isAllowed = !tool.approval || (await ask(tool, tool.approval));
      const reply = replies.current();
      // A reply that continues after a question begins with the result of a tool, so the call is added before it.
      if (reply !== announced) reply.keep('tool_call', { ...call, position: (position = 1) });

      const answer = isAllowed ? await carryOut() : REJECTED;
      signal.throwIfAborted();
      const status = !isAllowed ? 'rejected' : answer.outcome === 'done' ? 'done' : 'failed';
      const result = isAllowed ? JSON.stringify(answer.outcome === 'done' ? answer.result : answer) : null;
      reply.emit('tool_result', { name, label, subject, position, status, result });
      return answer;
    },

    async carryOut(id, body) {
      await run.prepare(work);
      signal.throwIfAborted();
      replies.end('complete');
      board.moveSubtask(id, 'running');
      try {
        await perform(run, body, { subtaskId: id });
        board.moveSubtask(id, 'done');
      } catch (error) {
        board.moveSubtask(id, 'failed');
        throw error;
      }
    },

    async inOneStep(title, body) {
      if (!run.isTask) return body(work);
      const goalId = board.addGoal(title);
      try {
        await work.carryOut(board.plan({ title, goalId, workKind: 'computer' }), body);
        board.endGoal(goalId);
      } catch (error) {
        board.endGoal(goalId, 'dropped');
        throw error;
      }
    },
  };
  return work;
}

const paragraphBreakIn = (reply: Reply) => (reply.parts().some((part) => part.type === 'text') ? '\n\n' : '');
