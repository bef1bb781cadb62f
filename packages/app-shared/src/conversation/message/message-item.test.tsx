/*
 * Draws message lists, AI toolbars and the lightbox in a real browser, and checks what a person
 * sees and can press. Most tests draw once through drawChatPart and then pass a changed list to
 * redraw, so that the component state survives between the steps, as it does when a message
 * streams or is sent. The helpers build the lists and find buttons and items, while the callbacks
 * and the recorded links, downloads and copies show the effects of each press.
 */
import type { ReplyPart, ToolPart } from '@velmora/core/ai-agent/reply/reply-parts';
import type { Conversation } from '@velmora/core/conversation/conversation';
import type { Message, MessageAttachment } from '@velmora/core/conversation/message';
import { optimisticMessageId } from '@velmora/core/conversation/optimistic-message';
import { closerOfDialogs } from '@velmora/core/web/leave/dialogs-of-page';
import {
  ToolCallDetailContext,
  type ToolCallReading,
} from '@velmora/hooks/conversation/use-tool-call-detail';
import { drawChatPart } from '@velmora/test-kit/conversation/draw-chat-part';
import {
  sampleConversation,
  sampleMessage,
  SENT_BY_AI,
  sentBy,
} from '@velmora/test-kit/conversation/sample-messages';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { expectBriefly } from '@velmora/test-kit/expect-briefly';
import { describe, expect, it, vi } from 'vitest';
import { commands, page, userEvent } from 'vitest/browser';
import { createStore } from 'zustand';
import { ImageLightbox } from '../attachments/image-lightbox';
import { MessageList, type MessageListProps } from '../list/message-list';
import { AiMessageToolbar, type AiMessageToolbarProps } from '../reply/ai-message-toolbar';

/**
 * The props come last and so can replace any default, while the fields change only the sample
 * conversation. That conversation is passed both to the list and to the sender context, which
 * keeps the two in agreement.
 */
function listOf(
  messages: Message[],
  props: Partial<MessageListProps> = {},
  fields: Partial<Conversation> = {},
) {
  const conversation = sampleConversation(fields);
  const senderContext = { isDraftAIConversation: false, activeConversation: conversation, agents: [] };
  return (
    <MessageList
      messages={messages}
      loading={false}
      conversation={conversation}
      senderContext={senderContext}
      onOpenPictures={() => {}}
      {...props}
    />
  );
}

/**
 * The name must match exactly, because 複製 would otherwise also match a button named 已複製.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
/**
 * The result is asserted to exist, so a wrong id fails at the first use of the element and not
 * here.
 */
const itemOf = (id: string) => document.querySelector<HTMLElement>(`[data-message-id="${id}"]`)!;
/**
 * The size of 2048 bytes is what appears as 2.0 KB in the name of a file link. Each id gives its
 * own address, so a saved file can be told from the others.
 */
const attachment = (id: number, name: string): MessageAttachment => ({
  id,
  name,
  url: `data:,${id}`,
  mime_type: '',
  size: 2048,
});
const LINE = { type: 'external', external_platform: 'line' } as const;

describe('content of a message', () => {
  it('opens links through the platform by their written address, and does not open a refused one', async () => {
    // The second link hides its colon as a character reference. Once decoded, its address is a
    // javascript one, which must be refused although the written text has no such scheme.
    const { opened } = await drawChatPart(
      listOf([sampleMessage('a', { content: '[文件](/document/1) [壞](javascript&#58;alert(1))' })]),
    );
    await page.getByText('文件').click();
    await page.getByText('文件').click({ button: 'middle' });
    await page.getByText('文件').click({ button: 'right' });
    await page.getByText('壞').click();
    // The left and the middle click each open the document, while the right click and the refused
    // link add nothing.
    expect(opened).toEqual(['/document/1', '/document/1']);
    expect(location.hash).toBe('');
  });

  it('shows each type, opens pictures and saves files', async () => {
    const pics = [attachment(1, '一.png'), attachment(2, '二.png')];
    const onOpenPictures = vi.fn();
    // The four messages cover the branches by type: plain text, a type that draws nothing, a file
    // whose address is its content, and a text with separate attachments.
    const messages = [
      sampleMessage('system', { type: 'system', content: '**改名了**' }),
      sampleMessage('sticker', { type: 'sticker' }),
      sampleMessage('old', { type: 'file', content: 'https://files.example/a/' }),
      sampleMessage('new', { pics, files: [attachment(3, '報價.pdf')] }),
    ];
    const { saved } = await drawChatPart(listOf(messages, { onOpenPictures }));
    // The asterisks stay, because a system message is not formatted. The sticker item is empty: it
    // has no body and, following a message of the same sender, no header either.
    expect([itemOf('system').textContent, itemOf('sticker').textContent]).toEqual([
      '陳柏宇14:02**改名了**',
      '',
    ]);
    await button('二.png').click();
    // The index is the place in the whole list of pictures, counted from zero, so the second
    // picture gives 1.
    expect(onOpenPictures).toHaveBeenCalledWith(pics, 1);
    await page.getByRole('link', { name: '下載檔案' }).click();
    await page.getByRole('link', { name: '報價.pdf 2.0 KB' }).click();
    // The first address ends in a slash and leaves no file name, so the general word 檔案 is used.
    // The attachment keeps its own name.
    expect(saved).toEqual([
      { address: 'https://files.example/a/', name: '檔案' },
      { address: 'data:,3', name: '報價.pdf' },
    ]);
  });

  it('scales the text by the text size of the root element', async ({ onTestFinished }) => {
    await drawChatPart(listOf([sampleMessage('a')]));
    document.documentElement.classList.add('chat-font-large');
    // The class sits on the root element, outside the drawn part, and would change the font size
    // in later tests if it stayed.
    onTestFinished(() => document.documentElement.classList.remove('chat-font-large'));
    expect(getComputedStyle(await page.getByText('訊息 a').findElement()).fontSize).toBe('18px');
  });
});

describe('messages to a customer', () => {
  it('shows the same countdown on all queued replies, then the result of each', async () => {
    // The status and the queue time travel in the metadata. The time is stored in microseconds, so
    // 1 millisecond becomes 1000.
    const reply = (id: string, status: string, queuedAtMs = 0) =>
      sampleMessage(id, {
        ...sentBy('lin'),
        metadata: { external_send_status: status, external_queued_at: queuedAtMs * 1000 },
      });
    // Collects the tips of all replies being sent, so that one comparison checks both how many
    // there are and what each says.
    const tips = () =>
      page
        .getByText('傳送中')
        .elements()
        .map((time) => time.getAttribute('data-tip'));

    // One reply was queued just after the epoch and the other lies ten minutes ahead. Both must
    // show 60, so the old one does not run out by itself and the future one does not count from
    // 660.
    const { redraw } = await drawChatPart(
      listOf([reply('a', 'queued', 1), reply('b', 'queued', Date.now() + 600_000)], {}, LINE),
    );
    expect(tips()).toEqual(['將在 60 秒後傳送...', '將在 60 秒後傳送...']);
    await redraw(listOf([reply('a', 'queued', Date.now() - 59_000)], {}, LINE));
    // Queued 59 seconds ago, the reply has about one of its 60 seconds left, so the tip reaches 0
    // while the test polls.
    await expect.poll(tips).toEqual(['將在 0 秒後傳送...']);
    await redraw(listOf([reply('a', 'sent'), reply('b', 'failed')], {}, LINE));
    // A sent reply has no countdown, so its tip is the full date and time again.
    await expect.element(page.getByText('14:02')).toHaveAttribute('data-tip', '2026-09-30 14:02:00');
    expect(itemOf('b').textContent).toBe('訊息 b\n傳送失敗');
  });

  it("replaces a customer's expired picture with the platform's icon", async () => {
    const metadata = { external_user: { name: '王小姐', avatar_url: 'data:,gone' } };
    // The avatar address holds no picture data, so loading it fails, and the item then draws the
    // icon instead.
    await drawChatPart(listOf([sampleMessage('a', { sender_type: 'line' })], {}, { ...LINE, metadata }));
    await expect.poll(() => itemOf('a').querySelector('[data-icon=line]')).not.toBeNull();
  });
});

it('offers the toolbar only on the saved messages of an internal conversation', async () => {
  // There is no moreActionsOf here, which is why the toolbar must come without its 更多 button.
  const peopleChat = { onOpenThread: vi.fn(), onOpenEmojiPicker: vi.fn(), onToggleReaction: vi.fn() };
  const saved = sampleMessage('a', { thread: { replies_count: 2, latest_reply_at: '' } });
  const { redraw } = await drawChatPart(
    listOf(
      [
        saved,
        sampleMessage(
          optimisticMessageId(() => 'b'),
          { content: '還沒存' },
        ),
      ],
      { peopleChat },
    ),
  );
  // The unsaved message is reached first. A toolbar stays in the document once it has been added,
  // so the single 新增表情 button counted below proves that this hover added none.
  await page.getByText('還沒存').hover();
  await page.getByText('訊息 a').hover();
  await button('回覆串').click();
  await button('2 則回覆').click();
  // The toolbar button and the link with the number of replies both open the thread, and both pass
  // the message itself.
  expect(peopleChat.onOpenThread.mock.calls).toEqual([[saved], [saved]]);
  expect([button('新增表情').elements().length, button('更多').query()]).toEqual([1, null]);
  await expectAccessible();
  // The item was already reached, so only the change to an external conversation can remove its
  // toolbar.
  await redraw(listOf([saved], { peopleChat }, LINE));
  expect(button('新增表情').query()).toBeNull();
});

it('keeps its toolbar while the pointer moves straight from a single line to a button', async () => {
  const peopleChat = { onOpenThread: vi.fn(), onOpenEmojiPicker: vi.fn(), onToggleReaction: vi.fn() };
  const messages = ['a', 'b', 'c'].map((id) => sampleMessage(id));
  await drawChatPart(listOf(messages, { peopleChat }));
  // This hover makes the item render its toolbar, which the next statement needs in order to
  // measure the button.
  await userEvent.hover(itemOf('c'), { position: { x: 80, y: 10 } });
  const { left, top, width, height } = itemOf('c')
    .querySelector('[aria-label=回覆串]')!
    .getBoundingClientRect();
  // The target is the centre of the button as a share of the viewport: 600 pixels of 1200 would be
  // 0.5. The pointer crosses whatever lies between, where losing the hover would hide the toolbar.
  await commands.moveMouse((left + width / 2) / innerWidth, (top + height / 2) / innerHeight, 25);
  // The button is pressed where the pointer already is. A click on the element would first move
  // the pointer there by itself and could hide a toolbar that was lost on the way.
  await commands.setMouseButton('down');
  await commands.setMouseButton('up');
  expect(peopleChat.onOpenThread.mock.calls).toEqual([[messages[2]]]);
});

describe('AI replies', () => {
  // The position also makes the name, so call(2) appears as tool2. The status is done unless the
  // fields say otherwise.
  const call = (position: number, fields: Partial<ToolPart> = {}): ToolPart => ({
    type: 'tool',
    position,
    name: `tool${position}`,
    label: null,
    subject: null,
    status: 'done',
    ...fields,
  });
  // While it streams, the message is drawn as reply and carries saved as its realId, which is the
  // id of the finished message below.
  const streaming = (replyParts: ReplyPart[]) => [
    sampleMessage('reply', { ...SENT_BY_AI, realId: 'saved', isTyping: true, replyParts }),
  ];
  // A finished reply keeps its parts in the metadata, under another name than the replyParts of a
  // streaming one.
  const saved = (reply_parts: ReplyPart[]) => [
    sampleMessage('saved', { ...SENT_BY_AI, metadata: { reply_parts } }),
  ];

  it('shows only dots until the first part arrives, and keeps opened lines open while it streams', async () => {
    const props = { renderApproval: () => <p>核准卡</p> };
    const { redraw } = await drawChatPart(listOf(streaming([]), props));
    // With no parts yet, the approval card must wait too, although renderApproval is given from
    // the start.
    expect([
      document.querySelector('[data-test=typing-dots]') !== null,
      page.getByText('核准卡').query(),
    ]).toEqual([true, null]);

    await redraw(listOf(streaming([{ type: 'thinking', text: '先想\n再查', live: true }]), props));
    // The line of a live thought shows the last line of its text, here 再查. Its name loses the
    // prefix once the thought is over, so later steps look for another name.
    await button('正在思考: 再查').click();
    const parts: ReplyPart[] = [
      { type: 'thinking', text: '先想\n再查' },
      call(1, { arguments: '{"a":1}', result: null }),
    ];
    // The same call is first running and then done without a result. The two states have different
    // words, 還沒有結果 and 沒有結果.
    const running = call(1, { arguments: '{"a":1}', status: 'running' });
    await redraw(listOf(streaming([parts[0]!, running]), props));
    // The line was opened under its old name and must still be open, so the change from live to
    // finished may not mount it anew.
    await expect.element(button('再查')).toHaveAttribute('aria-expanded', 'true');
    await button('tool1').click();
    await expect.element(page.getByText('還沒有結果')).toBeVisible();
    await redraw(listOf(streaming(parts), props));
    // The arguments arrive as compact JSON and are shown indented. The card comes last, after the
    // parts.
    expect(itemOf('reply').textContent).toContain('參數{\n  "a": 1\n}結果沒有結果核准卡');

    // With three calls the lines are gathered under one heading, which counts the calls and not
    // the thought.
    parts.push(call(2), call(3));
    // The parts are pushed into the same array, so each redraw gets a copy, which a comparison by
    // identity sees as new.
    await redraw(listOf(streaming([...parts])));
    await redraw(listOf(streaming([...parts, { type: 'text', text: '好了' }])));
    await expect.element(button('使用了 3 次工具')).toHaveAttribute('aria-expanded', 'true');
    await redraw(listOf(saved(parts)));
    // The opened group closes when the saved message takes the place of the streaming one.
    await expect.element(button('使用了 3 次工具')).toHaveAttribute('aria-expanded', 'false');
  });

  it('shortens only the subject of a long tool line', async () => {
    await drawChatPart(
      listOf(saved([call(1, { label: '執行指令', subject: 'x'.repeat(300), status: 'asked' })])),
    );
    // Text is cut when it needs more width than its element has, for example a scrollWidth of 2000
    // in a clientWidth of 400.
    const isCut = async (words: string) => {
      const { scrollWidth, clientWidth } = await page.getByText(words).findElement();
      return scrollWidth > clientWidth;
    };
    expect(await Promise.all(['執行指令', 'xxx', '等待核准'].map(isCut))).toEqual([false, true, false]);
    // An uncut status could still have been pushed out of the row as a whole, so its right edge is
    // compared with that of the item.
    expect((await page.getByText('等待核准').findElement()).getBoundingClientRect().right).toBeLessThan(
      itemOf('saved').getBoundingClientRect().right,
    );
  });

  it('reads a saved call only while its line is open', async () => {
    // The test sets the state of the reading by hand, so each state can be looked at before the
    // next one comes.
    const reading = createStore<ToolCallReading>(() => ({ state: 'loading' }));
    const shown = new Set<object>();
    // The set holds the addresses that are being read. Closing removes the very object that was
    // opened, so a line must call the function it got from open.
    const open = (address: object) => {
      shown.add(address);
      return () => void shown.delete(address);
    };
    const list = listOf(saved([call(2)]));
    const { redraw } = await drawChatPart(
      <ToolCallDetailContext value={{ open, readingOf: reading.getState, subscribe: reading.subscribe }}>
        {list}
      </ToolCallDetailContext>,
    );
    expect(shown.size).toBe(0);
    await button('tool2').click();
    await expect.element(page.getByText('讀取中…')).toBeVisible();
    // The address names the conversation, the message and the place of the call within the reply.
    expect([...shown]).toEqual([{ conversationId: 'c1', messageId: 'saved', position: 2 }]);
    reading.setState({ state: 'needs-connection' });
    await expect.element(page.getByText('需要連線才能查看')).toBeVisible();
    // The arguments are null while the result has 300 lines, so one detail checks both the missing
    // heading and the limited height.
    const detail = {
      ...call(2),
      arguments: null,
      result: '一行\n'.repeat(300),
      arguments_omitted: 0,
      result_omitted: 0,
    };
    reading.setState({ state: 'ready', detail });
    // However long the result is, its box stops at 240 pixels.
    await expect.poll(() => document.querySelector('pre')?.clientHeight).toBe(240);
    expect(page.getByText('參數').query()).toBeNull();

    // The same list without the provider is mounted anew. That must close the reading of the line
    // that was open, and without a context the line can only say that the content can't be read.
    await redraw(list);
    expect(shown.size).toBe(0);
    await button('tool2').click();
    await expect.element(page.getByText('無法讀取這次工具呼叫的內容')).toBeVisible();
  });

  it('has a toolbar that copies, says why a button is disabled, and hides two buttons while busy', async () => {
    // The toolbar is drawn through the footer slot of a list, and the props under test replace its
    // defaults.
    const toolbarOf = (props: Partial<AiMessageToolbarProps>) =>
      listOf(
        saved([{ type: 'text', text: '回覆' }]),
        {
          renderAiFooter: () => (
            <AiMessageToolbar
              content="**回覆**"
              canAskAgain
              canEdit
              busy={false}
              onRetry={() => {}}
              onEdit={() => {}}
              run={{ model: { value: 'm', label: '快速模型', lab: '' }, thinkingLevel: '中', autoPicked: [] }}
              {...props}
            />
          ),
        },
        { type: 'ai' },
      );
    const { copied, redraw } = await drawChatPart(toolbarOf({ askAgainBlockedBy: '目前離線，只能閱讀' }));
    // The button changes its name only for a moment after the press, so the check starts before
    // the click.
    await expectBriefly(button('已複製'), () => button('複製').click());
    // The copy is the Markdown source, with its asterisks, and not the text as drawn.
    expect(copied).toEqual(['**回覆**']);
    await expect.element(page.getByText('快速模型 · 中')).toBeVisible();
    await expect.element(button('重新產生')).toBeDisabled();
    await expect.element(button('重新產生')).toHaveAccessibleDescription('目前離線，只能閱讀');

    // While busy, the buttons for asking again and editing are gone. A voice that is still loading
    // already offers to stop, and a running continuation keeps its button but disables it.
    await redraw(
      toolbarOf({
        busy: true,
        readAloud: { phase: 'loading', onToggle() {} },
        continuation: { isContinuing: true, blockedBy: null, onPress() {} },
      }),
    );
    expect(
      page
        .getByRole('button')
        .elements()
        .slice(1)
        .map((each) => each.ariaLabel),
    ).toEqual(['停止朗讀', '接續對話']);
    await expect.element(button('接續對話')).toBeDisabled();
  });
});

it('the lightbox can be used with keys and buttons, and a click closes it only on the backdrop', async () => {
  const pics = [attachment(1, '一'), attachment(2, '二')];
  const heard: string[] = [];
  // The callbacks only take notes and don't change the index, so the lightbox stays open at the
  // first picture through all the steps.
  const acts = {
    onClose: () => heard.push('close'),
    onPrevious: () => heard.push('previous'),
    onNext: () => heard.push('next'),
  };
  const { redraw } = await drawChatPart(<ImageLightbox pics={pics} index={0} {...acts} />);
  expect(button('上一張').query()).toBeNull();
  await button('下一張').click();
  await page.getByText('1 / 2').click();
  await userEvent.keyboard('{ArrowLeft}{ArrowRight}{Escape}');
  await page.getByRole('dialog').click({ position: { x: 200, y: 10 } });
  // The button gives next, the three keys give previous, next and close, and the backdrop gives
  // the last close. The click on the counter adds nothing. The left arrow is reported even at the
  // first picture, where the button for it is absent.
  expect(heard).toEqual(['next', 'previous', 'next', 'close', 'close']);
  // Going back to another page closes it too.
  closerOfDialogs()();
  // The sixth entry comes from closing the dialogs of the page, which has to reach onClose like
  // the other ways.
  expect(heard).toHaveLength(6);
  // Two pictures have the indexes 0 and 1, so 2 points past the end and no dialog may be drawn.
  await redraw(<ImageLightbox pics={pics} index={2} {...acts} />);
  expect(page.getByRole('dialog').query()).toBeNull();
});
