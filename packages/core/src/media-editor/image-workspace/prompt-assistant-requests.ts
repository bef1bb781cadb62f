/*
 * Talks to the prompt assistant in two ways: a chat whose answer arrives as a stream of events,
 * and one request that returns a finished prompt. Both send the message list that the caller
 * passes, and nothing is remembered here between calls. In the chat, the stream is cut into lines,
 * and the text in them goes to `onDelta` piece by piece, so a caller may already have part of an
 * answer when the promise rejects.
 */
import * as v from 'valibot';
import { call, endpoint } from '../../http/endpoint';
import type { HttpClient } from '../../http/http-client';
import { failureOf, siteMessageOf } from '../../http/request-failures';
import { isFilledText } from '../../text/is-filled-text';
import { isRecord } from '../../value/is-record';
import { parsedJson } from '../../json/parsed-json';
import { systemTimers, type Timers } from '../../time/timers';
import { withinTime } from '../../time/within-time';

const messageShape = v.object({ role: v.picklist(['user', 'assistant']), content: v.string() });
/** A message in the chat with the assistant. */
export type AssistantTurn = v.InferOutput<typeof messageShape>;

const bodyShape = v.object({ messages: v.array(messageShape) });

export const promptAssistantEndpoints = {
  chat: endpoint({
    method: 'POST',
    path: '/media-editor/api/prompt-assistant/chat',
    body: bodyShape,
    whenLost: 'again',
    isLong: true,
    does: 'ask',
    answer: 'events',
  }),
  writePrompt: endpoint({
    method: 'POST',
    path: '/media-editor/api/prompt-assistant/generate',
    body: bodyShape,
    whenLost: 'again',
    isLong: true,
    does: 'ask',
    answer: v.object({ success: v.fallback(v.boolean(), false), prompt: v.nullish(v.string(), '') }),
  }),
};

export const PROMPT_FAILED = '生成提示詞失敗';

/** Reads an answer of the assistant, and calls `onDelta` with each new part. */
export async function sendChatMessage(
  http: HttpClient,
  messages: AssistantTurn[],
  onDelta: (text: string) => void,
  timers: Pick<Timers, 'after'> = systemTimers,
): Promise<void> {
  const response = await call(http, promptAssistantEndpoints.chat, { body: { messages } }).catch(
    (error: unknown) => {
      // Throwing inside the catch keeps the promise rejected, so the code below runs only with a
      // response.
      throw refusalOf(error);
    },
  );
  if (!response.body) throw new Error('無法讀取串流');

  const reader = response.body.getReader();
  const decoder = new TextDecoder();
  let unfinishedLine = '';
  try {
    for (;;) {
      // Each read gets its own limit, so a long answer may take more than 60 seconds in total.
      const { done, value } = await withinTime(() => reader.read(), SILENCE_MS, timers, silence);
      if (done) return;
      // With `stream: true`, the decoder holds back the bytes of a character that is split between
      // two chunks.
      const lines = (unfinishedLine + decoder.decode(value, { stream: true })).split('\n');
      // The last piece has no line break yet and waits for the next chunk. After a chunk that ends
      // with a line break it is the empty text, so `pop` finds an element either way.
      unfinishedLine = lines.pop()!;
      for (const line of lines) readLine(line, onDelta);
    }
  } finally {
    // Also runs after a timeout or an error from `onDelta`, so that the stream does not stay open.
    // A failed cancel is swallowed, because it must not hide the first error.
    reader.cancel().catch(() => {});
  }
}

/** If nothing is received for this time, the answer is given up, because the assistant would otherwise stay busy. */
const SILENCE_MS = 60_000;
const silence = () => new Error('小幫手太久沒有回應，請再試一次');

/** Ignores lines without text, so that new types of events cause no error. */
function readLine(line: string, onDelta: (text: string) => void): void {
  const event = line.startsWith('data: ') ? parsedJson(line.slice('data: '.length)) : null;
  if (isRecord(event) && event.type === 'text_delta' && isFilledText(event.delta)) onDelta(event.delta);
}

/**
 * Passes an error on unchanged if `failureOf` finds no refusal in it. Without a message from the
 * site, a status of 503 gives 「請求失敗，狀態碼：503」.
 */
function refusalOf(error: unknown): unknown {
  const refusal = failureOf(error);
  if (!refusal) return error;
  return new Error(siteMessageOf(error) || `請求失敗，狀態碼：${refusal.status}`, { cause: error });
}

export async function generateFinalPrompt(http: HttpClient, messages: AssistantTurn[]): Promise<string> {
  const { success, prompt } = await call(http, promptAssistantEndpoints.writePrompt, { body: { messages } });
  // The shape turns a null prompt into the empty text, which counts as a failure even if `success`
  // is true.
  if (!success || !prompt) throw new Error(PROMPT_FAILED);
  return prompt;
}
