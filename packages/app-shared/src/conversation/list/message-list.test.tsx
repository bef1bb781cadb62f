/*
 * Tests the message list in a real browser, since its behaviour rests on layout, scroll anchoring,
 * focus and selection. One helper mounts the list above a text box and returns ways to redraw it
 * and to measure the scroll position. Most tests scroll or redraw, let some frames pass or poll,
 * and then compare positions in pixels. Sample messages are numbered from zero, so `m999` is the
 * newest of a thousand. The last group checks that a long conversation keeps few messages rendered
 * while search, selection and the keyboard still reach the others.
 */
import type { Message } from '@velmora/core/conversation/message';
import { drawChatPart } from '@velmora/test-kit/conversation/draw-chat-part';
import {
  sampleConversation,
  sampleMessage,
  sampleMessages,
  SENT_BY_AI,
} from '@velmora/test-kit/conversation/sample-messages';
import { withMotion } from '@velmora/test-kit/with-motion';
import { createRef } from 'react';
import { describe, expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { MessageList, type MessageListHandle, type MessageListProps } from './message-list';

withMotion();

const ignore = () => {};

/**
 * `first` stays in force for the whole test, and later changes are laid over it.
 */
async function drawList(first: Partial<MessageListProps>) {
  const handle = createRef<MessageListHandle>();
  // As in the apps, the conversation and the sender context are new objects at every render.
  const listOf = (props: Partial<MessageListProps>) => (
    <>
      <MessageList
        ref={handle}
        messages={[]}
        loading={false}
        conversation={sampleConversation()}
        senderContext={{ isDraftAIConversation: false, agents: [] }}
        onOpenPictures={ignore}
        {...first}
        {...props}
      />
      <textarea aria-label="box" className="field-sizing-content shrink-0" />
    </>
  );
  const { redraw } = await drawChatPart(listOf({}));
  // A long list first scrolls to its end, and draws the messages there in the next frame.
  await settle();
  const scroller = document.querySelector('[data-test=message-list-scroll]')!;
  return {
    handle,
    scroller,
    // Every change starts again from `first`, not from the change before. A prop that was given
    // only in an earlier change falls back to its first value.
    change: (props: Partial<MessageListProps>) => redraw(listOf(props)),
    // Zero means that the list is at its very end. It is rounded because `scrollTop` can be a
    // fraction.
    fromBottom: () => Math.round(scroller.scrollHeight - scroller.scrollTop - scroller.clientHeight),
    // The distance between the centre of the message and the centre of the view. A message that is
    // not rendered counts as infinitely far, so a poll goes on waiting instead of failing with an
    // error.
    fromMiddle(id: string) {
      const [message, view] = [itemOf(id)?.getBoundingClientRect(), scroller.getBoundingClientRect()];
      return message ? Math.abs(message.top + message.height / 2 - view.top - view.height / 2) : Infinity;
    },
  };
}

const itemOf = (id: string) => document.querySelector<HTMLElement>(`[data-message-id="${id}"]`);
const topOf = (id: string) => Math.round(itemOf(id)!.getBoundingClientRect().top);
/**
 * An element can be in the page while `content-visibility: auto` skips its layout. This option
 * makes `checkVisibility` return false for that case too.
 */
const isLaidOut = (id: string) => itemOf(id)?.checkVisibility({ contentVisibilityAuto: true }) ?? false;
/**
 * Only the top edge counts. A message that is not rendered gets -1 and so is not in view.
 */
const isInView = (id: string) => {
  const top = itemOf(id)?.getBoundingClientRect().top ?? -1;
  return top >= 0 && top < window.innerHeight;
};
const nextFrame = () => new Promise(requestAnimationFrame);
/**
 * Three frames leave room for a scroll, the rendering that it causes, and the correction of the
 * position after that.
 */
async function settle() {
  for (let frame = 0; frame < 3; frame++) await nextFrame();
}
/**
 * The id is the same at every call, so a longer text updates one message instead of adding
 * another.
 */
const streaming = (text: string): Message =>
  sampleMessage('reply', { ...SENT_BY_AI, replyParts: [{ type: 'text', text }] });

it('shows a spinner, then the empty state, and its header only above messages', async () => {
  const { change, scroller } = await drawList({ loading: true, header: <p>接續自</p> });
  expect(scroller.textContent).toBe('');
  expect(scroller.querySelector('.animate-spin')).not.toBeNull();
  await change({ loading: false, aiProcessing: true });
  expect(scroller.textContent).toBe('AI 正在回覆中，請稍候...開始對話吧！');
  // `loading` is true again here, because it comes from the first props. The messages are shown
  // all the same, and `processing` takes the place of the default waiting text.
  await change({
    messages: [sampleMessage('a'), sampleMessage('b', { parent_id: 'a' }), sampleMessage('c')],
    aiProcessing: true,
    processing: <p>處理中</p>,
  });
  // The reply `b` is missing, because a message with a parent does not get a row of its own here.
  // The sender and time appear once for the two messages.
  expect(scroller.textContent.replaceAll('\n', '')).toBe('接續自2026年9月30日陳柏宇14:02訊息 a訊息 c處理中');
});

describe('scrolling', () => {
  // Without a conversation, the list does not scroll again later, which would disturb the test.
  const messages = sampleMessages(50);

  it('keeps the last message in view while the send box grows, messages arrive and a reply streams', async () => {
    const { change, fromBottom, scroller } = await drawList({ messages, conversation: null });
    expect(fromBottom()).toBe(0);
    const height = scroller.clientHeight;
    await page.getByLabelText('box').fill('一行\n'.repeat(8));
    await expect.poll(fromBottom).toBe(0);
    // This proves that the box really took space from the list. Otherwise the check before it
    // would pass without testing anything.
    expect(scroller.clientHeight).toBeLessThan(height - 100);
    // The same reply grows from 1 to 10 to 30 paragraphs.
    for (const lines of [1, 10, 30]) {
      await change({ messages: [...messages, streaming('一段\n\n'.repeat(lines))] });
      await expect.poll(fromBottom).toBe(0);
    }
  });

  it('does not scroll down once the person has scrolled up, unless it is forced', async () => {
    const { change, fromBottom, scroller, handle } = await drawList({ messages, conversation: null });
    scroller.scrollTop -= 300;
    const top = topOf('m45');
    await change({ messages: [...messages, streaming('一段\n\n'.repeat(10))], aiProcessing: true });
    await page.getByLabelText('box').fill('一行\n'.repeat(8));
    // The plain call respects the person's position, so `m45` must not move. The forced call below
    // goes to the end regardless.
    handle.current!.scrollToBottom();
    await settle();
    expect(topOf('m45')).toBe(top);
    handle.current!.forceScrollToBottom();
    expect(fromBottom()).toBe(0);
  });

  it('follows its end after a message that was sent from further up', async () => {
    const all = sampleMessages(300);
    const listOf = (lines: number, ...sent: Message[]) => [
      ...all.slice(0, 270),
      streaming('一段\n\n'.repeat(lines)),
      ...all.slice(270),
      ...sent,
    ];
    // The reply sits above the last 30 messages. It shrinks from 12 paragraphs to 8 while it is
    // far from the view, so the height that the list remembers for it is too large when the forced
    // scroll begins.
    const { change, fromBottom, scroller, handle } = await drawList({
      messages: listOf(12),
      conversation: null,
    });
    await settle();
    scroller.scrollTop -= 6000;
    await settle();
    // The list only notices that this reply has become shorter when it is near the view again.
    await change({ messages: listOf(8) });
    await settle();
    handle.current!.forceScrollToBottom();
    await change({ messages: listOf(8, sampleMessage('sent', { content: '一行\n'.repeat(3) })) });
    await settle();
    expect(fromBottom()).toBe(0);
  });

  it('does not move when older messages are added above, and opens the next conversation at the bottom', async () => {
    const all = sampleMessages(600);
    const { change, fromBottom, scroller } = await drawList({
      messages: all.slice(-100),
      conversation: null,
    });
    scroller.scrollTop -= 600;
    await settle();
    // The element is kept as well as its position, to show below that the message was moved along
    // and not mounted anew.
    const [item, top] = [itemOf('m590'), topOf('m590')];
    // This puts 500 messages above the 100 that were there.
    await change({ messages: all });
    await settle();
    expect(itemOf('m590')).toBe(item);
    // Both positions are rounded, so they may differ by one pixel without a visible jump.
    expect(Math.abs(topOf('m590') - top)).toBeLessThanOrEqual(1);
    // A new conversation id makes the list forget the old position. There is no wait before the
    // next check, so the list must already be at its end after the redraw.
    await change({ messages: all.slice(0, 200), conversation: sampleConversation({ id: 'c2' }) });
    expect(fromBottom()).toBe(0);
  });

  it('never jumps while the person scrolls up through messages with guessed heights', async () => {
    const { scroller } = await drawList({ messages: sampleMessages(1000), conversation: null });
    const view = scroller.getBoundingClientRect();
    let index = 999;
    for (let step = 0; step < 20; step++) {
      // Picks a message in the upper third of the view or just above it, as a mark to measure
      // against.
      while (topOf(`m${index}`) > view.top + view.height / 3) index--;
      // A busy computer may lay out the messages above the view only after the test has scrolled to them.
      await expect.poll(() => isLaidOut(`m${index - 12}`)).toBe(true);
      const top = topOf(`m${index}`);
      scroller.scrollTop -= 350;
      await settle();
      // Scrolling up by 350 pixels must move the mark down by the same amount. Any other distance
      // means that a guessed height was replaced without correcting the scroll position.
      expect(Math.abs(topOf(`m${index}`) - top - 350)).toBeLessThanOrEqual(1);
    }
  });

  // The list is at its end here, and following the end would push the unfolded line upwards. The
  // top of the reply must stay put while 60 lines open below it.
  it('keeps a line under the pointer when it is unfolded', async () => {
    const thinking = sampleMessage('reply', { ...SENT_BY_AI, thinking: '想\n'.repeat(60) });
    await drawList({ messages: [...messages, thinking], conversation: null });
    const top = topOf('reply');
    await page.getByRole('button', { name: '顯示思考內容' }).click();
    await settle();
    expect(topOf('reply')).toBe(top);
  });

  it.each([
    ['a near message', 'm1985', false],
    ['a message that is not drawn yet', 'm100', false],
    ['the message that a conversation opens at', 'm1000', true],
  ])('centres and highlights %s, and no longer follows the end', async (_, id, opening) => {
    const all = sampleMessages(2000);
    const { change, handle, fromMiddle } = await drawList({ messages: all });
    handle.current!.scrollToMessage(id, { opening });
    await expect.poll(() => itemOf(id)?.dataset.highlighted).toBe('true');
    await expect.poll(() => fromMiddle(id)).toBeLessThan(2);
    // A new message would pull a list that follows its end away from the centred one.
    await change({ messages: [...all, sampleMessage('new')] });
    await settle();
    expect(fromMiddle(id)).toBeLessThan(2);
  });

  it('scrolls once to a message that arrives later, but not if the person has scrolled since', async () => {
    const all = sampleMessages(600);
    const { change, fromBottom, fromMiddle, handle, scroller } = await drawList({
      messages: all.slice(-100),
    });
    // The list holds only `m500` to `m599` at this point, so the request has to wait.
    handle.current!.scrollToMessage('m100');
    await settle();
    // The event is made by the test and scrolls nothing. It only tells the list that the person
    // has taken over, which cancels the waiting request.
    scroller.dispatchEvent(new WheelEvent('wheel', { bubbles: true }));
    await settle();
    // Now `m100` is there, since the list begins at `m50`, but the view must stay at the end.
    await change({ messages: all.slice(-550) });
    await settle();
    expect(fromBottom()).toBe(0);

    // `m20` is still missing and arrives with the full list. No wheel event comes between, so this
    // request is carried out.
    handle.current!.scrollToMessage('m20');
    await settle();
    await change({ messages: all });
    await expect.poll(() => fromMiddle('m20')).toBeLessThan(2);
  });

  it('neither scrolls nor highlights if something else is shown in place of the message', async () => {
    const { handle, fromBottom } = await drawList({
      messages,
      // For the other messages this returns false, and they are drawn as usual.
      renderInPlace: ({ id }) => id === 'm3' && <p>擋住</p>,
    });
    handle.current!.scrollToMessage('m3');
    await settle();
    expect([fromBottom(), document.querySelector('[data-highlighted]')]).toEqual([0, null]);
  });
});

describe('a long conversation', () => {
  it('renders only messages near the view, and the Find Bar finds the others', async () => {
    const { scroller } = await drawList({ messages: sampleMessages(3000), conversation: null });
    expect([itemOf('m2999') !== null, itemOf('m0')]).toEqual([true, null]);
    // Far messages have no element with an id, and their text is in the page in a simpler form.
    expect(document.querySelectorAll('[data-message-id]').length).toBeLessThan(150);
    // The real heights of the first messages are known, and those of the others are guessed.
    for (let top = 0; top < 30_000; top += 2000) {
      scroller.scrollTop = top;
      await nextFrame();
    }
    // Jumping to the end leaves known heights at the top and guessed ones between, which is the
    // hard case for finding the right place again.
    scroller.scrollTop = scroller.scrollHeight;
    await expect.poll(() => itemOf('m600')).toBeNull();
    // The texts of far messages follow after the next paint.
    await expect.poll(() => scroller.textContent).toContain('第 1100 則');
    // `find` is not in the DOM types, hence the cast. It selects the text that it finds, and the
    // next step reads that selection.
    expect((window as unknown as { find(words: string): boolean }).find('第 1100 則')).toBe(true);
    // The Find Bar scrolls to what it has found.
    scroller.scrollTop += getSelection()!.getRangeAt(0).getBoundingClientRect().top - 300;
    await expect.poll(() => isInView('m1100')).toBe(true);
    getSelection()!.removeAllRanges();
  });

  it('keeps selected text while the person scrolls on', async () => {
    const { scroller } = await drawList({ messages: sampleMessages(1000), conversation: null });
    getSelection()!.selectAllChildren(itemOf('m990')!);
    scroller.scrollTop -= 20_000;
    await expect.poll(() => itemOf('m700')).not.toBeNull();
    // `m990` is now far outside the view, but its nodes must stay in the page, or the selection
    // would lose its text.
    expect(getSelection()!.toString()).toContain('第 990 則');
    getSelection()!.removeAllRanges();
  });

  it('the keyboard reaches the newest message from everywhere, and each one above it', async () => {
    const { scroller, handle } = await drawList({ messages: sampleMessages(1000) });
    handle.current!.scrollToMessage('m300', { opening: true });
    await expect.poll(() => isInView('m300')).toBe(true);
    expect(itemOf('m900')).toBeNull();
    // One message takes the Tab focus, and it is the newest even though the view is at `m300` and
    // the end is not rendered. Focusing it must bring up the real `m999`.
    scroller.querySelector<HTMLElement>('[data-message-id][tabindex="0"]')!.focus();
    expect(document.activeElement).toBe(itemOf('m999'));
    for (let step = 0; step < 60; step++) await userEvent.keyboard('{ArrowUp}');
    // 60 steps up from `m999` end at `m939`, so the focus has also crossed messages that were not
    // rendered at the start.
    expect(document.activeElement).toBe(itemOf('m939'));
  });

  it('renders nothing else again while a reply streams', async () => {
    // Collects the ids of the messages whose component has run since the last `clear`.
    const redrawn = new Set<string>();
    // Only the component of a message reads its reactions, so this notes which ones are rendered.
    const messages = sampleMessages(50).map((message) => ({
      ...message,
      get reactions() {
        redrawn.add(message.id);
        return [];
      },
    }));
    const { change } = await drawList({
      messages: [...messages, streaming('一')],
      renderAiFooter: ({ id }) => <p>{id}</p>,
    });
    // Without this check, an empty set at the end could also mean that the getter is never read.
    expect(redrawn.size).toBe(50);
    redrawn.clear();
    // The 50 older messages are the same objects as before, so none of them has a reason to render
    // again, even though the conversation and the sender context are new.
    await change({ messages: [...messages, streaming('一二三')] });
    expect([itemOf('reply')!.textContent.includes('一二三'), redrawn.size]).toEqual([true, 0]);
  });

  it('shows a change of a message that was far from the view', async () => {
    const { change, scroller } = await drawList({ messages: sampleMessages(600), conversation: null });
    // The list is at its end, so `m0` is far away when this prop changes. The new content must be
    // there once the list is scrolled to the top.
    await change({ renderInPlace: ({ id }) => id === 'm0' && <p>擋住</p> });
    scroller.scrollTop = 0;
    await expect.element(page.getByText('擋住')).toBeVisible();
  });
});
