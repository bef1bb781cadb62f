import {
  promptAssistantEndpoints,
  type AssistantTurn,
} from '@velmora/core/media-editor/image-workspace/prompt-assistant-requests';
import { eventStream } from '../../kit/event-stream';
import { refusal } from '../../kit/refusal';
import { serve } from '../../kit/serve';

/** What the assistant says to the first message, to the second, and to every later one. */
const ANSWERS = [
  '好的！想要什麼**風格**？例如水彩、照片，或是扁平的插畫。\n也可以說說光線和時間。',
  '這樣很清楚。畫面裡還有*別的東西*嗎？沒有的話，按「生成提示詞」就好。',
  '記下來了。按「生成提示詞」，我就把它寫成一段。',
];

export const assistantRoutes = [
  serve(promptAssistantEndpoints.chat, ({ body: { messages } }, site) => {
    const said = wordsOf(messages);
    if (said.length === 0) return refusal(422, '請先說說你想要的圖片。');
    const answer = ANSWERS[said.length - 1] ?? ANSWERS.at(-1)!;
    return eventStream(async ({ send, write, signal }) => {
      send(null, { type: 'message_start' });
      for (const [piece] of answer.matchAll(/.{1,4}/gsu)) {
        await site.pause(60, signal);
        send(null, { type: 'text_delta', delta: piece });
      }
      send(null, { type: 'usage', characters: answer.length });
      write('data: [DONE]\n\n');
    });
  }),

  serve(promptAssistantEndpoints.writePrompt, async ({ body: { messages } }, site) => {
    await site.pause(1200);
    return { success: true, prompt: [...wordsOf(messages), '柔和的自然光', '細節豐富'].join('，') };
  }),
];

/** Reads only the last line of each message, because the first message may begin with an instruction. */
const wordsOf = (messages: AssistantTurn[]) =>
  messages.flatMap(({ role, content }) => (role === 'user' ? (content.trim().split('\n').at(-1) ?? []) : []));
