/*
 * Drives a real chat store against a site, a sync and a clock that the tests move by hand, and
 * checks what the person sees while replies stream, break, stop or are asked again. `openChat`
 * builds a fresh chat, and its `send` returns as soon as the site has saved the message, with the
 * stream still open. A test then sends events, syncs rows or passes time in the order it needs.
 * `ended` settles only when the run is over, so the stream must be finished, broken or stopped
 * before a test awaits it.
 */
import { aiConversation, aiPrompt, aiReply } from '@velmora/test-kit/ai-agent/ai-records';
import { createHandAiChat } from '@velmora/test-kit/ai-agent/hand-ai-chat';
import { type HandStream, nextTurn } from '@velmora/test-kit/ai-agent/hand-site';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { askLastTurnAgain } from '../sends/message-actions';
import { isAnsweringOnScreen } from './ai-answer';
import { SILENCE_MS } from './end-silent-stream';
import { REPLY_STOP_WAIT_MS } from './running-streams';
import { STREAM_CUT_WORDS } from './stream-failure-words';

// Several tests break a stream on purpose, so `console.error` is kept quiet.
beforeEach(() => void vi.spyOn(console, 'error').mockImplementation(() => {}));
afterEach(() => vi.restoreAllMocks());

/**
 * Each call gives a new chat with conversation A open, so no overlay or stream is carried from one
 * test to the next.
 */
function openChat() {
  const stopWork = vi.fn(async () => {});
  const thisComputer = { id: async () => 'pc', subscribe: () => () => {}, stopWork };
  const hand = createHandAiChat({ thisComputer });
  hand.state().setActiveConversation(aiConversation('A'));
  return {
    ...hand,
    stopWork,
    contents: () => hand.state().overlay.map((message) => message.content),
    /** Sends a message. When this resolves, the site has saved it and its reply is about to stream. */
    async send(conversationId = 'A') {
      // Not awaited, because it settles only after the stream has ended. It is returned inside an
      // object, since an async function that returned the promise itself would wait for it.
      const ended = hand.state().sendMessage({ conversationId, content: '問' });
      const request = await hand.site.next();
      const { client_id: promptId = '', ai_client_id: replyId = '' } = request.fields;
      const stream = request.stream();
      // From this event on the run counts as saved, so a later break still gives `isSaved: true`.
      await stream.send('user_message', aiPrompt(promptId));
      return { ended, request, stream, promptId, replyId };
    },
  };
}

test('a reply grows with each event, and each message is replaced by its own row', async () => {
  const { state, send, sync, contents, watchCount } = openChat();
  const { ended, stream, promptId } = await send();
  expect(state()).toMatchObject({ sending: true, streamOpen: true, overlay: [{}, { isTyping: true }] });

  await stream.send('reasoning', { type: 'start' });
  await stream.send('reasoning', { type: 'delta', content: '想' });
  expect(state().overlay[1]).toMatchObject({ isTyping: false, isThinking: true, thinking: '想' });
  await stream.send('reasoning', { type: 'end' });
  await stream.send('tool_call', { name: 'ls' });
  await stream.send('tool_result', { position: 1, name: 'ls', status: 'done' });
  await stream.send('text', { text: '好' });
  await stream.send('text', { text: '了' });
  // The site may choose another id than the one sent with the request. The reply's `realId` must
  // follow it, or the clean-up would wait for a row that never comes.
  await stream.send('complete', aiReply('named by the site'));
  // The run has to clear this flag itself when it ends.
  state().setAiProcessing(true);
  // The connection breaks after `complete`, so nothing is missing and no failure may be shown.
  stream.loseConnection();

  expect(await ended).toMatchObject({ isSaved: true, aiMessage: { id: 'named by the site' } });
  expect(state()).toMatchObject({ sending: false, streamOpen: false, aiProcessing: false });
  // Seven events make three parts: the thinking, the tool with its result, and one text joined
  // from 好 and 了.
  expect(state().overlay[1]?.replyParts).toMatchObject([
    { text: '想' },
    { status: 'done' },
    { text: '好了' },
  ]);
  await sync(promptId);
  expect(contents()).toEqual(['好了']);
  await sync('named by the site');
  // With both rows synced, no message is left and no watch on the database still runs.
  expect([contents(), watchCount()]).toEqual([[], 0]);
});

test('rows that sync late do not say that the AI still answers, but those of the next answer do', async () => {
  const { state, send, sync } = openChat();
  const { ended, stream, promptId, replyId } = await send();
  state().setAiProcessing(true);
  expect(isAnsweringOnScreen(state())).toBe(true);
  await stream.send('complete', aiReply(replyId));
  stream.end();
  await ended;
  // The run has just cleared the flag. Setting it again stands for a conversation row that was
  // written during the reply but synced after it.
  state().setAiProcessing(true);
  expect(isAnsweringOnScreen(state())).toBe(false);

  await sync(promptId);
  await sync(replyId);
  // The flag has not changed since the last check. Now that the reply's own row is here, it can
  // only mean a further answer.
  expect(isAnsweringOnScreen(state())).toBe(true);
});

test('a reply that was finished before its message was sent again is readable before its row has synced', async () => {
  const { send, sync, contents } = openChat();
  const { ended, stream, promptId, replyId } = await send();
  // No text event comes before `complete`, so the words can only be taken from the row itself.
  await stream.send('complete', aiReply(replyId, { content: '早就答了' }));
  stream.end();
  await ended;
  expect(contents()).toEqual(['問', '早就答了']);
  await sync(promptId);
  await sync(replyId);
  expect(contents()).toEqual([]);
});

// Each case gives its name, how the stream ends, the words then shown, and whether they outlast
// the next message in the same conversation. Half a reply is only marked as cut, not as failed, so
// it goes.
test.each<[string, (stream: HandStream) => Promise<void> | void, string, boolean]>([
  [
    'an error event',
    (stream) => stream.send('error', { message: '點數不足' }).then(stream.end),
    '回覆失敗：點數不足',
    true,
  ],
  ['a broken connection', (stream) => stream.loseConnection(), STREAM_CUT_WORDS, true],
  ['an end before any word', (stream) => stream.end(), STREAM_CUT_WORDS, true],
  ['an end half way', (stream) => stream.send('text', { text: '一半' }).then(stream.end), '一半', false],
])(
  'a reply that ends with %s stays in the list after the next message only if it failed',
  async (_, finish, words, outlasts) => {
    const { state, send, sync, contents } = openChat();
    const { ended, stream, promptId } = await send();
    // The prompt leaves the overlay here, so that the reply is the only message left to compare.
    await sync(promptId);
    await finish(stream);
    expect((await ended).isSaved).toBe(true);
    await nextTurn();
    expect(state().overlay).toMatchObject([{ content: words, isTyping: false }]);

    // A message in B must not clear what is left in A, whether it failed or not.
    await send('B');
    expect(contents()).toContain(words);
    await send('A');
    expect(contents().includes(words)).toBe(outlasts);
  },
);

// The reason takes the place of `content`, so the words already streamed survive only in
// `replyParts`.
test('what a reply has said stays above the reason why it broke off', async () => {
  const { state, send } = openChat();
  const { ended, stream } = await send();
  await stream.send('text', { text: '一半' });
  stream.loseConnection();
  await ended;
  expect(state().overlay.at(-1)).toMatchObject({
    content: STREAM_CUT_WORDS,
    failed: true,
    replyParts: [{ type: 'text', text: '一半' }],
  });
});

test('if sending the answer to a question of the agent fails twice, one error is shown', async () => {
  const { state, site, contents } = openChat();
  for (const isCut of [true, false]) {
    const decided = state().decideToolApproval('A', aiReply('paused'), 'reject');
    const request = await site.next();
    // A broken request and a 504 both leave open whether the site did the work, so both show the
    // same words. The second round also proves that the first error is replaced, not added to.
    if (isCut) request.fail();
    else request.answer({ message: 'Gateway Timeout' }, 504);
    await decided;
    expect(contents()).toEqual([STREAM_CUT_WORDS]);
  }
});

test('a refused reply shows the reason that the site gives, but not the standard text of an HTTP status', async () => {
  const { state, site, contents } = openChat();
  for (const [message, words] of [
    ['模型維護中', '回覆失敗：模型維護中'],
    ['Server Error', '回覆失敗，請再試一次。'],
  ]) {
    // The status is 500 in both rounds, so only the text of the message decides which words are
    // shown.
    const decided = state().decideToolApproval('A', aiReply('paused'), 'reject');
    (await site.next()).answer({ message }, 500);
    await decided;
    expect(contents()).toEqual([words]);
  }
});

test('a stop is sent to the site and to this computer once before the stream closes, and the partial reply stays until its row syncs', async () => {
  const { state, site, send, sync, stopWork } = openChat();
  const { ended, request, stream, promptId, replyId } = await send();
  await stream.send('reasoning', { type: 'start' });
  await stream.send('tool_call', { name: 'ls' });

  state().abortStream();
  state().abortStream();
  const stop = await site.next();
  // Two requests are the message and a single stop. The signal is not aborted yet, because the
  // stream stays open until the stop is answered.
  expect([stop.line, site.requests.length, request.signal?.aborted]).toEqual([
    `POST ~/replies/${replyId}/stop`,
    2,
    false,
  ]);
  expect(stopWork.mock.calls).toEqual([[{ conversationId: 'A' }]]);
  // Even a refused stop closes the stream, otherwise `ended` would not settle here.
  stop.answer({}, 500);
  await ended;
  await sync(promptId);

  // Ending the reply closes its open parts: the thinking is no longer live, and the tool without a
  // result becomes unfinished.
  expect(state().overlay).toMatchObject([
    { isThinking: false, replyParts: [{ live: false }, { status: 'unfinished' }] },
  ]);
  await sync(replyId);
  expect(state().overlay).toEqual([]);
});

test('中止回覆 works at once in another conversation, and a second press sends no second stop', async () => {
  const { state, site, send } = openChat();
  const first = await send();
  state().abortStream();
  state().abortStream();
  expect((await site.next()).line).toBe(`POST ~/replies/${first.replyId}/stop`);
  state().setActiveConversation(aiConversation('B'));
  // The stop in A is still unanswered. The next request must be the message to B, and would be a
  // second stop if the second press had sent one.
  const { replyId } = await send('B');
  state().abortStream();
  expect((await site.next()).line).toBe(`POST ~/replies/${replyId}/stop`);
});

test('the stream ends even if the site never confirms the stop, and an empty reply is removed', async () => {
  const { state, send, timers, contents } = openChat();
  const { ended } = await send();
  state().abortStream();
  // Nobody answers the stop, so only the timer can close the stream. The reply has no parts and
  // was stopped, not cut, so it is removed without an error, while the unsynced question stays.
  await timers.pass(REPLY_STOP_WAIT_MS);
  await ended;
  expect([state().sending, contents()]).toEqual([false, ['問']]);
});

test('a stream that has died without an error ends once its reply has synced', async () => {
  const { state, send, sync, timers, contents, watchCount } = openChat();
  const { ended, stream, promptId, replyId } = await send();
  await stream.send('text', { text: '一半' });
  await sync(promptId);
  await sync(replyId);
  // Words that arrive after the rows show that the stream still lives, so the first silence below
  // must not end it and the second must.
  await stream.send('text', { text: '，還有' });
  await timers.pass(SILENCE_MS);
  expect(state()).toMatchObject({ sending: true, overlay: [{}, { content: '一半，還有' }] });

  await timers.pass(SILENCE_MS);
  expect(await ended).toMatchObject({ isSaved: true });
  await nextTurn();
  expect([state().sending, contents(), watchCount()]).toEqual([false, [], 0]);
});

test('a stream that has died without an error ends without a reply only once the site no longer answers, or after 15 minutes', async () => {
  const { state, send, sync, timers } = openChat();
  // These rows are older than the question.
  await sync('A', { is_ai_processing: false });
  const { ended, stream, promptId } = await send();
  await stream.send('text', { text: '一半' });
  await sync(promptId);
  // The site's "not answering" was synced before the question, so it says nothing about this
  // reply, however long the silence.
  await timers.pass(4 * SILENCE_MS);
  await sync('A', { is_ai_processing: true });
  await timers.pass(4 * SILENCE_MS);
  expect(state().sending).toBe(true);

  await sync('A', { is_ai_processing: false });
  await timers.pass(SILENCE_MS);
  expect(await ended).toMatchObject({ isSaved: true });
  // The failure text replaces 一半 as the content, because a stream that ends this way is treated as
  // an error.
  expect(state()).toMatchObject({ sending: false, overlay: [{ content: STREAM_CUT_WORDS, failed: true }] });

  await sync('A', { is_ai_processing: true });
  const next = await send();
  // A command on the person's computer may last ten minutes.
  await timers.pass(10 * 60_000);
  expect(state().sending).toBe(true);
  // Ten and five minutes make the limit of fifteen, and one more silence lets the check run. The
  // site still claims to answer, so only the limit can end this run.
  await timers.pass(5 * 60_000 + SILENCE_MS);
  await next.ended;
});

test('conversations stream at the same time, and a new stream only replaces that of the same conversation', async () => {
  const { state, site, send } = openChat();
  const first = await send('A');
  const other = await send('B');
  state().startDraft();
  // The empty draft is on screen, so `sending` is false although two replies are streaming.
  expect(state()).toMatchObject({ sending: false, streamingConversationIds: ['A', 'B'] });

  state().setActiveConversation(aiConversation('A'));
  void state().sendMessage({ conversationId: 'A', content: '再問' });
  // The stop of the old reply and the new message go out together, so the stop is found by its
  // address and not by its position.
  const asked = [await site.next(), await site.next()];
  asked.find(({ line }) => line.endsWith('/stop'))!.answer({});
  await first.ended;

  // A comes last because its old stream was taken out and the new one added at the end.
  expect(state()).toMatchObject({ sending: true, streamingConversationIds: ['B', 'A'] });
  expect(other.request.signal?.aborted).toBe(false);
});

test('asking again hides the old reply until the new one has synced, or until the new one fails', async () => {
  const { chat, state, site, send, sync } = openChat();
  await send('B');
  const messages = [aiPrompt('prompt'), aiReply('old')];

  const failing = askLastTurnAgain(chat, messages);
  const request = await site.next();
  // The old reply is hidden before the site has answered, and no text is sent because the site
  // already has the question.
  expect([request.line, request.fields.message, state().hiddenMessageIds]).toEqual([
    'POST ~/A/messages/prompt/ask-again',
    undefined,
    ['old'],
  ]);
  request.fail();
  await failing;
  expect(state().hiddenMessageIds).toEqual([]);

  const asking = askLastTurnAgain(chat, messages);
  const stream = (await site.next()).stream();
  await stream.send('complete', aiReply('new'));
  stream.end();
  await asking;
  // The stream has ended, but the new row has not synced, so the old reply must stay hidden.
  expect(state().hiddenMessageIds).toEqual(['old']);
  await sync('new');
  expect(state().hiddenMessageIds).toEqual([]);
});
