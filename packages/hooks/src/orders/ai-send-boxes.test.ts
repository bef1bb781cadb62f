import { aiConversation } from '@velmora/test-kit/ai-agent/ai-records';
import { createHandAiChat, HAND_AGENTS } from '@velmora/test-kit/ai-agent/hand-ai-chat';
import { expect, test } from 'vitest';
import { sendFromSendBox } from '../ai-agent/chat/sends/send-from-send-box';
import { sendBoxesToTakeOver, sendBoxOnScreen } from '../ai-agent/chat/store/conversation-slice';

const STEPS = ['type', 'open it', 'open another', 'new draft', 'name it'] as const;
const orders = (length: number): (typeof STEPS)[number][][] =>
  length === 0 ? [[]] : orders(length - 1).flatMap((order) => STEPS.map((step) => [...order, step]));

/** Returns the words that end up in the box of another chat than the one for which they were typed. */
async function misplacedWords(order: readonly (typeof STEPS)[number][]) {
  const { chat, state, site } = createHandAiChat();
  state().seedPicks(HAND_AGENTS);
  const boxes: Record<string, string[]> = {};
  /** What the send box on the screen does. */
  const wordsOnScreen = () => {
    const box = sendBoxOnScreen(state());
    for (const from of sendBoxesToTakeOver(state())) {
      boxes[box] = [...(boxes[from] ?? []), ...(boxes[box] ?? [])];
      delete boxes[from];
    }
    return (boxes[box] ??= []);
  };

  void sendFromSendBox(chat, { content: '第一句', messages: [] });
  const stream = (await site.next()).stream();
  const sentFrom = state().draftsBegun;
  const chatOnScreen = () => {
    const { activeConversation, draftsBegun } = state();
    return activeConversation?.id ?? (draftsBegun === sentFrom ? 'A' : 'draft');
  };
  const open = (id: string) => void state().selectConversation(aiConversation(id));
  const steps = {
    type: () => void wordsOnScreen().push(`for ${chatOnScreen()}`),
    'open it': () => open('A'),
    'open another': () => open('B'),
    'new draft': () => state().startDraft(),
    'name it': () => stream.send('conversation', aiConversation('A')),
  };
  for (const step of [...order, 'name it'] as const) {
    await steps[step]();
    wordsOnScreen();
  }

  const misplaced: string[] = [];
  const look = () => misplaced.push(...wordsOnScreen().filter((words) => words !== `for ${chatOnScreen()}`));
  let found = 0;
  for (const show of [() => open('A'), () => open('B'), () => state().startDraft()]) {
    show();
    look();
    found += wordsOnScreen().length;
  }
  if (found !== order.filter((step) => step === 'type').length) misplaced.push('lost');
  return misplaced;
}

test('what is typed while a new chat gets its name stays with the chat for which it was typed', async () => {
  for (const order of orders(4)) expect([order, await misplacedWords(order)]).toEqual([order, []]);
});
