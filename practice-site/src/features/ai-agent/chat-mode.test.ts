/*
 * Exercises the AI chat over HTTP, on a practice site that `openAgent` sets up afresh for each
 * test. Where a test queues replies with `agent.script`, each new job takes the oldest one, so the
 * order of those calls decides which answer a prompt gets. Replies are saved by jobs that run
 * beside the request, so the tests read `events()` to its end or await `jobsEnded()` before they
 * compare what is stored.
 */
import { storedToolApproval } from '@velmora/core/ai-agent/approval/tool-approval';
import { replyPartsOf } from '@velmora/core/ai-agent/reply/reply-parts';
import { aiConversationEndpoints } from '@velmora/core/ai-agent/requests/ai-conversation-endpoints';
import * as requests from '@velmora/core/ai-agent/requests/ai-conversation-requests';
import { replyStreamEndpoints } from '@velmora/core/ai-agent/requests/reply-stream-endpoints';
import { stopReply } from '@velmora/core/ai-agent/requests/reply-stream-requests';
import { call } from '@velmora/core/http/endpoint';
import { signInOn } from '@velmora/test-kit/site/site-client';
import { expect, test } from 'vitest';
import { eventsOf, openAgent, streamIds } from './testing/open-agent';

const ASKING = { tool: { name: 'send_mail', label: '寄信', arguments: { to: 'chen' }, approval: {} } };

test('a reply streams, is saved under the client’s id as it was streamed, and costs points', async () => {
  const { site, http, begin, messages, send } = await openAgent();
  const { id, promptId, replyId, events } = await begin('/demo', { model: 'auto', mode: 'auto' });
  const { names, text } = await events();

  // The whole order is pinned: `conversation` comes first because this prompt creates one, and
  // `title_updated` follows `complete`.
  expect(names.join(' ')).toBe(
    'conversation user_message reasoning text tool_call tool_result tool_call tool_result text complete title_updated',
  );
  expect(text).toMatch(/^我是練習用網站的助理[^]*\| 桂花 \|[^]*```js/);
  const [prompt, reply] = messages(id);
  expect(prompt!.id).toBe(promptId);
  // Only the model leaves a note in `auto_picked`, because the request asked for an automatic
  // model but named no thinking level.
  expect(reply).toMatchObject({ id: replyId, content: text, metadata: { auto_picked: ['自動選了模型'] } });
  expect(replyPartsOf(reply!)!.map(({ type }) => type)).toEqual(['thinking', 'text', 'tool', 'tool', 'text']);
  expect(await requests.readAiConversation(http, id)).toMatchObject({
    title: '中庭植栽的預算',
    unread_count: 1,
    metadata: { is_ai_processing: false },
  });
  expect(await requests.readToolCallDetail(http, id, replyId, 2)).toMatchObject({ result: '{"total":7640}' });
  expect(await requests.readAiConversationPointUsage(http, id)).toMatchObject({
    open_rounds: 0,
    ai_usage: { rounds: 1 },
    api_usage: { rounds: 1, point_charge: 150 },
  });

  // No order reads this prompt, so the help job answers, and it has to list an example of each
  // order. The opening line is absent because the conversation already holds a message from the
  // AI.
  const { text: help } = await send(id, '你好');
  expect(help).not.toContain('我是練習用');
  for (const { example } of site.services.agent.orders()) expect(help).toContain(example);
});

test('a stop saves what was written so far, and if the client only disconnects, the whole reply is saved', async () => {
  const { site, http, agent, begin, contents, jobsEnded } = await openAgent();
  // `hold` pauses the script at a named point, so that the stop arrives when exactly the first
  // half has been written.
  const steps = [{ say: '前半' }, { hold: 'middle' }, { say: '後半' }];
  const script = agent.script(steps);
  const stopped = await begin('一');
  await script.reached('middle');
  expect(site.tables.ai_conversations.get(stopped.id)!.metadata).toBe('{"is_ai_processing":true}');
  // A stop finds a run only under the id of the person who sends it, so this one leaves the job
  // running. The reply is still unsaved afterwards, and the creator's own stop then saves the
  // first half.
  await stopReply((await signInOn(site, 'chen')).http, stopped.replyId);
  expect(contents(stopped.id)).toEqual(['一']);
  await stopReply(http, stopped.replyId);
  expect((await stopped.events()).names).not.toContain('complete');
  expect(contents(stopped.id)).toEqual(['一', '前半']);
  expect(site.tables.pointCharges.all()).toMatchObject([{ status: 'truncated' }]);

  // `cut` breaks the client's connection and not the job. Once `middle` is released, the job
  // writes the second half with nobody listening, so the test waits for `jobsEnded()` instead of
  // the events.
  const second = agent.script([{ cut: true }, ...steps]);
  const left = await begin('二');
  await expect(left.events()).rejects.toThrow();
  second.release('middle');
  await jobsEnded();
  expect(contents(left.id)).toEqual(['二', '前半後半']);
});

test('a stop that arrives before its request, and a failure, save no reply', async () => {
  const { http, agent, begin, contents, send, jobsEnded } = await openAgent();
  // No run streams under `early` yet, so the site remembers the stop and uses it up when a job
  // starts with the same `ai_client_id`. That job is aborted before it can say its scripted word.
  await stopReply(http, 'early');
  agent.script([{ say: '答' }]);
  const { id, events } = await begin('示範', { ai_client_id: 'early', client_id: 'prompt' });
  await events();
  await jobsEnded();
  expect(contents(id)).toEqual(['示範']);
  // A failing job may already have streamed text, yet none of it is stored: the prompt stays and
  // the reply does not.
  expect((await send(id, '示範失敗')).names).toEqual(['user_message', 'text', 'error']);
  expect(contents(id)).toEqual(['示範', '示範失敗']);
});

test('asking again and editing replace the last turn, and continuing from a reply copies the messages up to it', async () => {
  const { http, agent, begin, send, messages, contents } = await openAgent();
  // Four scripts serve the four requests that start a job: 答一 and 答二 answer the two prompts, 再答
  // the repeat and 答三 the edit. The refused request in between must not use one up, or the later
  // answers would shift.
  for (const say of ['答一', '答二', '再答', '答三']) agent.script([{ say }]);
  const { id: conversationId, promptId, replyId, events } = await begin('問一');
  await events();
  await send(conversationId, '問二');
  const again = async (messageId: string, edit = {}) => {
    const given = { params: { conversationId, messageId }, form: { ...streamIds(), ...edit } };
    return eventsOf(await call(http, replyStreamEndpoints.askAgain, given));
  };
  // Index 2 is the second prompt, since the messages are 問一, 答一, 問二, 答二.
  const lastPromptId = messages(conversationId)[2]!.id;

  // Only the last turn can be asked again. An earlier prompt is refused, because replacing it
  // would affect the turns that follow.
  await expect(again(promptId)).rejects.toMatchObject({ status: 422 });
  await again(lastPromptId);
  expect(contents(conversationId)).toEqual(['問一', '答一', '問二', '再答']);
  await again(lastPromptId, { message: '問三', client_id: 'edited' });
  expect(contents(conversationId)).toEqual(['問一', '答一', '問三', '答三']);

  const asked = { params: { conversationId, messageId: replyId }, look: async () => null };
  const { conversation } = await call(http, aiConversationEndpoints.continueFrom, asked);
  expect(conversation).toMatchObject({ source_conversation_id: conversationId, unread_count: 0 });
  expect(contents(conversation.id)).toEqual(['問一', '答一']);
  const found = await requests.searchAiConversationContents(http, {
    query: '答三',
    archived: false,
    page: 1,
  });
  expect(found!.hits).toMatchObject([{ conversation: { id: conversationId }, message: { excerpt: '答三' } }]);
  // The edit replaced the turn that contained 再答, so the search must no longer find it.
  expect(await requests.searchAiConversationMessages(http, conversationId, '再答')).toEqual([]);
});

test.each([
  { decision: 'approve', status: 'done', text: '寄出了' },
  { decision: 'reject', status: 'rejected', text: '不寄了' },
] as const)(
  'a question ends the stream, and the decision "$decision" continues the turn, but only once',
  async (expected) => {
    const { http, agent, begin, question } = await openAgent();
    // A rejection runs the steps of `ifRejected` in place of the rest of the script, so 寄出了
    // appears only after an approval.
    agent.script([{ ...ASKING, ifRejected: [{ say: '不寄了' }] }, { say: '寄出了' }]);
    const { id, events } = await begin('寄信');
    expect((await events()).names).toContain('tool_approval_request');
    const { params } = await question(id);
    // Each call sends fresh stream ids, so the second one is refused because the question is
    // already decided and not because an id is repeated.
    const decide = () =>
      call(http, replyStreamEndpoints.toolApproval, {
        params,
        form: { ...streamIds(), decision: expected.decision },
      });

    const { names, named, text } = await eventsOf(await decide());
    expect(names).toEqual(['tool_result', 'text', 'complete']);
    expect({ ...named('tool_result')[0], text }).toMatchObject({
      status: expected.status,
      text: expected.text,
    });
    await expect(decide()).rejects.toMatchObject({ status: 422 });
  },
);

test('a newer prompt cancels an open question, and a question expires by itself', async () => {
  const { agent, begin, send, messages, jobsEnded } = await openAgent();
  // The first question stays open until the second prompt abandons it. The second one has zero
  // seconds to live, so it expires with no further request. In the list below, the prompts are the
  // `undefined` entries at indexes 0 and 2.
  agent.script([ASKING, { say: '不該出現' }]);
  agent.script([{ tool: { ...ASKING.tool, approval: { expiresInSeconds: 0 } } }, { say: '不該出現' }]);
  const { id, events } = await begin('一');
  await events();
  await send(id, '二');
  await jobsEnded();
  expect(messages(id).map((each) => storedToolApproval(each)?.status)).toEqual([
    undefined,
    'abandoned',
    undefined,
    'expired',
  ]);
});

test('a prompt is saved first without its pictures, which are added later', async () => {
  const { site, begin, messages } = await openAgent({ seeds: ['assets'] });
  // While attachments are held, the streamed event already shows both pictures but the stored
  // prompt has none.
  const release = site.services.chat.holdAttachments();
  const { id, events } = await begin('', { asset_ids: ['asset-dawn', 'asset-dusk'] });
  expect((await events()).named('user_message')[0]!.pics).toHaveLength(2);
  expect(messages(id)[0]!.pics).toEqual([]);
  release();
  // Nothing signals when the pictures have been added after the release, so the test polls for
  // them.
  await expect.poll(() => messages(id)[0]!.pics).toHaveLength(2);
});

test('only its creator can read a conversation until it is shared, and a refused message saves nothing', async () => {
  const { site, http, begin } = await openAgent();
  // An unknown Agent and a blank prompt must both be refused before the conversation is created,
  // or an empty one would be left behind.
  await expect(begin('嗨', { custom_agent_id: 'nobody' })).rejects.toMatchObject({ status: 422 });
  await expect(begin(' ')).rejects.toMatchObject({ status: 422 });
  expect(site.tables.ai_conversations.all()).toEqual([]);

  const { id, events } = await begin('<script>秘密</script>');
  await events();
  expect(await requests.readAiConversation((await signInOn(site, 'chen')).http, id)).toBeNull();
  // This plain `fetch` carries no token, so the page treats the creator like any other visitor:
  // 404 until the conversation is shared.
  const page = () => fetch(`${site.address}/ai-conversation/${id}`);
  expect((await page()).status).toBe(404);
  await requests.saveAiConversationPublic(http, id, true);
  // The prompt must reach the page as escaped text, not as a working script element.
  expect(await (await page()).text()).toContain('&#60;script&#62;秘密');
  expect((await fetch(`${site.address}/ai-conversation-export/${id}`)).status).toBe(403);
});
