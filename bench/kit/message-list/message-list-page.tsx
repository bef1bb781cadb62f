import '@velmora/ui/theme.css';
import { MessageList } from '@velmora/app-shared/conversation/list/message-list';
import type { Message } from '@velmora/core/conversation/message';
import { PlatformContext } from '@velmora/hooks/platform/platform-context';
import {
  sampleConversation,
  sampleMessage,
  sampleMessages,
  SENT_BY_AI,
} from '@velmora/test-kit/conversation/sample-messages';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';

export type MessageListPage = typeof messageListPage;

const ROUNDS = 40;
const platform = { linkOpening: { open: async () => true } };
const ignore = () => {};
const root = createRoot(document.getElementById('chat')!);
let messages: Message[] = [];

/** Each function returns milliseconds. */
const messageListPage = {
  async open(count: number) {
    await timed(() => draw([]));
    messages = sampleMessages(count);
    return timed(() => draw(messages));
  },

  type: () => typical(() => document.execCommand('insertText', false, '字')),

  /** Deletes what `type` has written. */
  erase: () => typical(() => document.execCommand('delete')),

  /** Scrolls up and down again, no farther than the short list reaches. */
  scroll: () =>
    typical((round) => {
      document.querySelector('[data-test=message-list-scroll]')!.scrollTop +=
        round < ROUNDS >> 1 ? -200 : 200;
    }),

  receive: () => typical(() => draw((messages = [...messages, sampleMessage(`new${messages.length}`)]))),

  stream: () =>
    typical((round) => {
      const text = '對帳單已經合併。'.repeat(round + 1);
      draw([...messages, sampleMessage('reply', { ...SENT_BY_AI, replyParts: [{ type: 'text', text }] })]);
    }),
};
Object.assign(globalThis, { messageListPage });

function draw(shown: Message[]): void {
  flushSync(() =>
    root.render(
      <PlatformContext value={platform}>
        <MessageList
          messages={shown}
          loading={false}
          conversation={sampleConversation()}
          senderContext={{ isDraftAIConversation: false, agents: [] }}
          onOpenPictures={ignore}
        />
        <textarea autoFocus />
      </PlatformContext>,
    ),
  );
}

/** Measures from an act at the start of a frame to the end of that frame's work. Waiting for the screen is left out. */
function timed(act: () => unknown): Promise<number> {
  return new Promise((done) => {
    requestAnimationFrame(() => {
      const start = performance.now();
      act();
      void scheduler.postTask(() => done(performance.now() - start), { priority: 'user-blocking' });
    });
  });
}

async function typical(act: (round: number) => unknown): Promise<number> {
  const times: number[] = [];
  for (let round = 0; round < ROUNDS; round++) times.push(await timed(() => act(round)));
  // The page's clock ticks in tenths of a millisecond, too coarse for a median: this is the mean of the middle half.
  const middle = times.toSorted((a, b) => a - b).slice(ROUNDS >> 2, -(ROUNDS >> 2));
  return middle.reduce((sum, time) => sum + time) / middle.length;
}
