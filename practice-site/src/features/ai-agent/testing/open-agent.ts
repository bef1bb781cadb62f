/*
 * Gives tests a running site and short functions for talking to its agent. The functions send real
 * endpoint calls, while `messages`, `question` and `jobsEnded` look directly into the site's
 * tables. A test usually sends something, waits for a question or for the end of the jobs, and
 * then checks the rows.
 */
import { storedToolApproval } from '@velmora/core/ai-agent/approval/tool-approval';
import { replyStreamEndpoints } from '@velmora/core/ai-agent/requests/reply-stream-endpoints';
import { taskEndpoints } from '@velmora/core/ai-agent/requests/task-endpoints';
import { call } from '@velmora/core/http/endpoint';
import { openSite, type OpenSiteOptions } from '@velmora/test-kit/site/open-site';
import type * as v from 'valibot';
import { expect } from 'vitest';
import { messageRecord, messagesOf } from '../conversations/records';

type SendForm = Partial<v.InferInput<typeof replyStreamEndpoints.firstMessage.form>>;
type TaskForm = Partial<v.InferInput<typeof taskEndpoints.start.form>>;

/**
 * A function and not a constant, so that each stream gets a fresh id for its reply row.
 */
export const streamIds = () => ({ ai_client_id: crypto.randomUUID(), draws_tool_approval: '1' as const });

/** For a test in Node: starts a site, and returns functions that send its agent the same requests as the program. */
export async function openAgent(options?: OpenSiteOptions) {
  const { site, http } = await openSite(options);
  const messages = (conversationId: string) => messagesOf(site.tables, conversationId).map(messageRecord);
  const look = async () => null;
  // `more` is spread last, so a test can replace any field, including the ids.
  const formOf = (message: string, more: SendForm) => ({
    ...streamIds(),
    client_id: crypto.randomUUID(),
    message,
    ...more,
  });

  return {
    site,
    http,
    agent: site.services.agent,
    messages,
    contents: (conversationId: string) => messages(conversationId).map(({ content }) => content),

    /** Returns as soon as the stream is open. */
    async begin(message: string, more: SendForm = {}) {
      const form = formOf(message, more);
      const response = await call(http, replyStreamEndpoints.firstMessage, { form, look });
      // The prompt's row has the client's id, which leads to the conversation before any of the
      // stream is read.
      const id = site.tables.ai_messages.get(form.client_id)!.conversation_id!;
      // `events` can be called once, because reading a response uses up its body.
      return { id, promptId: form.client_id, replyId: form.ai_client_id, events: () => eventsOf(response) };
    },

    async send(conversationId: string, message: string, more: SendForm = {}) {
      const form = formOf(message, more);
      const asked = { params: { conversationId }, form, look };
      // Unlike `begin`, this resolves only when the stream has closed, which also happens when the
      // reply pauses for a question.
      return eventsOf(await call(http, replyStreamEndpoints.reply, asked));
    },

    async startTask(message: string, more: TaskForm = {}) {
      const form = { mode: 'task' as const, client_id: crypto.randomUUID(), message, ...more };
      return (await call(http, taskEndpoints.start, { form, look })).data.conversation.id;
    },

    /** Waits for the question that is pending in a conversation. */
    async question(conversationId: string) {
      const pending = () =>
        messages(conversationId).findLast((each) => storedToolApproval(each)?.status === 'pending');
      await expect.poll(pending).toBeDefined();
      // The poll only waits, so the row is looked up again. With several pending questions, the
      // newest is taken.
      const row = pending()!;
      return { params: { conversationId, messageId: row.id }, ...storedToolApproval(row)! };
    },

    // Covers the jobs of the whole site, and a job that waits for an answer keeps it from
    // settling.
    jobsEnded: () => expect.poll(() => site.tables.aiRuns.all()).toEqual([]),
  };
}

/** Reads a stream to its end. `names` lists the events, and several equal ones in a row only once. */
export async function eventsOf(response: Response) {
  // For example, `event: text`, `data: {"text":"hi"}` and a blank line become the name `text` with
  // the data `{ text: 'hi' }`. The data must be on one line.
  const all = [...(await response.text()).matchAll(/event: (.*)\ndata: (.*)\n\n/g)].map(([, name, data]) => ({
    name: name!,
    data: JSON.parse(data!) as Record<string, unknown>,
  }));
  const named = (wanted: string) => all.flatMap(({ name, data }) => (name === wanted ? [data] : []));
  // Each name is compared with its neighbour in the full list, so text, text, tool_call, text
  // gives text, tool_call, text.
  return {
    named,
    names: all.map(({ name }) => name).filter((name, at, names) => name !== names[at - 1]),
    text: named('text')
      .map(({ text }) => String(text))
      .join(''),
  };
}
