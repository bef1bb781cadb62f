/*
 * Checks the prompt assistant from the bytes of a streamed answer up to the prompt written into a
 * card. The first test calls the stream reader alone with a stub client, and the others drive the
 * store against a test site that can lose, refuse or hold responses. Each chat follows the same
 * order: open a card, choose a mode if it already has a prompt, send messages, then generate,
 * which also closes the dialog.
 */
import type { HttpClient } from '@velmora/core/http/http-client';
import {
  promptAssistantEndpoints,
  sendChatMessage,
} from '@velmora/core/media-editor/image-workspace/prompt-assistant-requests';
import { openSite } from '@velmora/test-kit/site/open-site';
import { expect, test } from 'vitest';
import { createPromptAssistantStore } from './prompt-assistant-store';

async function openAssistant() {
  const { site, http } = await openSite();
  const written: [string, string][] = [];
  const store = createPromptAssistantStore({
    http,
    writePrompt: (cardId, prompt) => written.push([cardId, prompt]),
  });
  return { site, written, chat: store.getState };
}

test('reads the text of a response that arrives byte by byte, and skips lines without text', async () => {
  const event = (type: string, delta: string) => `data: ${JSON.stringify({ type, delta })}\n`;
  const text = `event: x\n\n${event('text_delta', '水彩')}data: {broken\n${event('usage', '9')}${event('text_delta', '畫')}data: [DONE]\n`;
  const bytes = new TextEncoder().encode(text);
  const body = new ReadableStream<Uint8Array>({
    start(controller) {
      // Each Chinese character takes three bytes in UTF-8, so it is split over three chunks and
      // must be put together again before decoding.
      for (const byte of bytes) controller.enqueue(Uint8Array.of(byte));
      controller.close();
    },
  });
  const http = { send: async () => new Response(body) } as Partial<HttpClient> as HttpClient;
  const pieces: string[] = [];
  await sendChatMessage(http, [], (piece) => pieces.push(piece));
  expect(pieces).toEqual(['水彩', '畫']);
});

test('a chat becomes the prompt of its card, and an existing prompt is sent along for changes', async () => {
  const { site, written, chat } = await openAssistant();
  chat().open('one', '  ');
  expect(chat()).toMatchObject({ mode: 'create', messages: [{ role: 'assistant' }] });
  // Only the greeting is there, so this returns without a request and leaves the dialog open.
  await chat().generatePrompt();
  // The message is still answered below. The store calls sendChatMessage once per message, so the
  // repeat happens beneath it.
  site.disturb({ path: promptAssistantEndpoints.chat.path, loseResponse: true, times: 1 });
  await chat().sendMessage(' 海邊的小屋 ');
  expect(chat().messages.slice(1)).toMatchObject([
    { content: '海邊的小屋' },
    { content: expect.stringContaining('風格') },
  ]);
  await chat().generatePrompt();
  expect(written).toEqual([['one', expect.stringContaining('海邊的小屋')]]);
  expect(chat()).toMatchObject({ isOpen: false, messages: [], isGenerating: false });

  chat().open('two', ' 一隻貓 ');
  expect(chat()).toMatchObject({ mode: 'pending', messages: [] });
  chat().selectModifyMode();
  for (const [status, message, error] of [
    [500, 'Server Error', '請求失敗，狀態碼：500'],
    [429, '請慢一點。', '請慢一點。'],
  ] as const) {
    site.disturb({
      path: promptAssistantEndpoints.chat.path,
      answer: { status, body: { message } },
      times: 1,
    });
    await chat().sendMessage('改成兩隻');
    expect(chat()).toMatchObject({ error, isLoading: false });
    // The empty answer that was added for the stream is removed again, while the words of the
    // person stay.
    expect(chat().messages.at(-1)!.content).toBe('改成兩隻');
  }
  // Only create mode returns the old prompt. In modify mode the new prompt builds on it, so the
  // result is empty.
  expect(await chat().generatePrompt()).toBe('');
  expect(written[1]).toEqual(['two', expect.stringMatching(/^一隻貓，改成兩隻/)]);

  chat().open('two', '兩隻貓');
  chat().selectCreateMode();
  await chat().sendMessage('山');
  expect(await chat().generatePrompt()).toBe('兩隻貓');
});

test('the response for one card never appears in the dialog of another', async () => {
  const { site, written, chat } = await openAssistant();
  chat().open('one', '');
  await chat().sendMessage('山');
  const heldPrompt = site.hold(promptAssistantEndpoints.writePrompt);
  const heldAnswer = site.hold(promptAssistantEndpoints.chat);
  // Loading and generating have separate flags, so both requests can be under way at once.
  const asked = [chat().generatePrompt(), chat().sendMessage('還有雲')];
  await heldPrompt.arrived();
  await heldAnswer.arrived();
  // Closing clears both flags and ends the opening that the two calls remember, so neither may
  // write anything afterwards.
  chat().close();
  chat().open('two', '');
  expect(chat()).toMatchObject({ isLoading: false, isGenerating: false });
  const [greeting] = chat().messages;
  heldPrompt.release();
  heldAnswer.release();
  await Promise.all(asked);
  expect(written).toEqual([]);
  expect(chat()).toMatchObject({ isOpen: true, cardId: 'two', messages: [greeting], isLoading: false });
});
