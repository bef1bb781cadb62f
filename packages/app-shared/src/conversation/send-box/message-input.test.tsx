/*
 * Runs the chat send box in a browser page, next to the list of messages that could not be sent,
 * and checks what reaches `onSend` and what stays on the screen. `openBox` mounts both around a
 * small store of props. A test then types, pastes or clicks, changes the props with `show` or
 * `showAi`, and ends a pending send with `settle`. The locators and key helpers at the top act on
 * the page as it is at that moment, so `openBox` has to come first. A new `visit` mounts the box
 * afresh, which is how leaving a conversation and returning to it are played through.
 */
import type { PaletteCollection } from '@velmora/core/conversation/palette-collection';
import type { ChatSend, SendOutcome } from '@velmora/core/conversation/send-box/chat-send';
import { noneWords } from '@velmora/core/async/read';
import { chatDisplaySettingsStore } from '@velmora/core/web/chat-display-settings-store';
import { openApp } from '@velmora/test-kit/apps/open-app';
import { keepUndoInBox } from '@velmora/core/web/keyboard/keep-undo-in-box';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { atPress } from '@velmora/core/web/press/at-press';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { compose, endComposing, pressEnterInComposition } from '@velmora/test-kit/input-method';
import { nextFrames } from '@velmora/test-kit/next-frames';
import { passTime, stopTime } from '@velmora/test-kit/pass-time';
import { pictureFile } from '@velmora/test-kit/picture-files';
import { flushSync } from 'react-dom';
import { describe, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { createStore, useStore } from 'zustand';
import { type AiSendBoxParts, MessageInput, type MessageInputProps } from './message-input';
import { UnsentMessageItem } from './unsent-message-item';
import { useUnsentIn } from './use-unsent-messages';

/**
 * Props that a test leaves out fall back to the defaults in `Screen`.
 */
type Shown = Partial<MessageInputProps> & { /** Another number mounts the send box again. */ visit?: number };

/** The send box at the bottom of a screen. Each send waits for the test's `settle`. */
async function openBox(first: Shown = {}) {
  // The props live outside React, so a test can change them without mounting the box again.
  // `setState` merges at the top level: a prop given earlier stays until it is named again.
  const shown = createStore<Shown>(() => first);
  const sent: ChatSend[] = [];
  // Each send puts its own resolver here, so an outcome reaches the latest send. Before the first
  // send it does nothing.
  let answer: (outcome: SendOutcome) => void = () => {};
  const onSend = (message: ChatSend) => {
    sent.push(message);
    return new Promise<SendOutcome>((resolve) => (answer = resolve));
  };
  function Screen() {
    // `visit` is taken out because it serves as the React `key` and is no prop of the box.
    const { visit, ...props } = useStore(shown);
    return (
      <main className="mx-auto flex h-full w-full max-w-3xl flex-col justify-end p-5">
        {useUnsentIn(props.place ?? 'c1').map((each) => (
          <UnsentMessageItem key={each.sentAt} unsent={each} onOpenPictures={() => {}} />
        ))}
        <MessageInput
          key={visit}
          place="c1"
          sending={false}
          online
          {...props}
          onSend={props.onSend === undefined ? onSend : props.onSend}
        />
      </main>
    );
  }
  const app = await openApp({ app: Screen, seed: ['assets'] });
  // `type` sends keys to whatever has the focus, so the box must have it before a test starts
  // typing.
  await box.click();
  // `flushSync` has the new props drawn before `show` returns, so the next key press already meets
  // them.
  const show = (change: Shown) => flushSync(() => shown.setState(change));
  // Adds to the present `ai` parts. `show({ ai: … })` replaces them as a whole, because the store
  // merges one level deep.
  const showAi = (change: AiSendBoxParts) => show({ ai: { ...shown.getState().ai, ...change } });
  // `answer` is looked up at each call. Handing out the variable itself would fix it to the first,
  // empty function.
  return { ...app, sent, show, showAi, settle: (outcome: SendOutcome) => answer(outcome) };
}

const box = page.getByPlaceholder('輸入訊息...');
/**
 * Without `exact`, 送出 would also match the longer name 目前離線,無法送出訊息.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
const line = page.getByRole('main').getByRole('alert');
const unsent = page.getByTestId('unsent-message');
const attached = page.getByRole('list', { name: '附件' }).getByRole('listitem');
/** An upload must end before the test's site is closed. */
const uploaded = () =>
  expect.poll(() => attached.elements().every((each) => each.ariaBusy === 'false')).toBe(true);
const type = (keys: string) => userEvent.keyboard(keys);
/**
 * `expect.element` tries again until the value fits, so this also serves to wait for a change that
 * comes later.
 */
const expectWords = (words: string) => expect.element(box).toHaveValue(words);
const textFile = (name: string) => new File(['words'], name, { type: 'text/plain' });

async function paste(...files: File[]): Promise<void> {
  const clipboardData = new DataTransfer();
  for (const file of files) clipboardData.items.add(file);
  // The event is built by the script and does not touch the clipboard of the machine. It has to be
  // cancelable, or a handler's `preventDefault` would leave no trace.
  (await box.findElement()).dispatchEvent(
    new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }),
  );
}

describe('keyboard', () => {
  test('Enter sends the trimmed text, and nothing while the box is blank or blocked', async () => {
    const { sent, show } = await openBox();
    // The first Enter meets an empty box and the second a single space, so neither sends.
    // Shift+Enter breaks the line, which leaves ' a\nb ' in the box.
    await type('{Enter} {Enter}a{Shift>}{Enter}{/Shift}b ');
    show({ online: false, ai: { blocked: true } });
    await expect.element(button('目前離線,無法送出訊息')).toBeDisabled();
    await type('{Enter}');
    await expect.element(page.getByRole('status')).toHaveTextContent('目前離線,無法送出訊息');
    // The device is online again, but `ai.blocked` is still set from the earlier `show`, so this
    // Enter must not send either.
    show({ online: true });
    await type('{Enter}');
    await expectWords(' a\nb ');

    show({ ai: {} });
    // The first Enter sends and empties the box at once, without waiting for an outcome. The
    // second finds nothing to send.
    await type('{Enter}{Enter}');
    expect(sent).toEqual([{ content: 'a\nb' }]);
    await expectWords('');
  });

  // Each row gives the state that holds the message back and the change that lets it go. `onSend:
  // undefined` makes `Screen` use its own `onSend`, while `null` reaches the box as a chat that is
  // not found yet.
  test.each<[string, Shown, Shown]>([
    ['an earlier message is on its way', { sending: true }, { sending: false }],
    ['the AI replies', { sending: true, ai: {} }, { sending: false }],
    ['the device is offline', { online: false }, { online: true }],
    ['the chat is still being looked for', { onSend: null }, { onSend: undefined }],
  ])('Enter does nothing while %s, and the text stays in the box', async (_, before, after) => {
    const { sent, show } = await openBox(before);
    await type('在嗎{Enter}');
    await expectWords('在嗎');
    show(after);
    // The added sign shows that the refused Enter neither removed the text nor left a send
    // waiting: one message goes out, with both parts.
    await type('？{Enter}');
    expect(sent).toEqual([{ content: '在嗎？' }]);
  });

  test('while typed words wait for the chat to be found, 送出 shows that it is still being opened', async () => {
    const { show } = await openBox({ onSend: null });
    // Reads the button once and does not retry. That is enough, because `show` draws before it
    // returns.
    const spins = async () => (await button('送出').findElement()).querySelector('.animate-spin') !== null;
    expect(await spins()).toBe(false);
    await type('在嗎');
    expect(await spins()).toBe(true);
    show({ onSend: undefined });
    expect(await spins()).toBe(false);
  });

  test('pasted rows keep the empty cells at their ends', async () => {
    const { sent } = await openBox();
    // A plain `trim` would also remove the tabs at both ends, and the cells would move to other
    // columns. Here just the last line break goes.
    await box.fill('\t一月\t備註\n北區\t10\t\n');
    await type('{Enter}');
    expect(sent).toEqual([{ content: '\t一月\t備註\n北區\t10\t' }]);
  });

  test('a newly chosen send key applies at once', async () => {
    const { sent } = await openBox();
    // The box reads this setting from the store at each key press, so nothing has to be drawn
    // again first.
    chatDisplaySettingsStore.getState().setSendMethod('alt-enter');
    // The store is shared by the whole module, so a changed send key would reach the tests that
    // follow.
    onTestFinished(() => chatDisplaySettingsStore.setState({ sendMethod: 'enter' }));
    // Now the plain Enter breaks the line and Alt+Enter sends, which gives 'a\nb'.
    await type('a{Enter}b{Alt>}{Enter}{/Alt}');
    expect(sent).toEqual([{ content: 'a\nb' }]);
  });

  test('the Enter that ends a composition sends nothing, and the next one sends', async () => {
    const { sent } = await openBox();
    // The phonetic signs are replaced by the chosen characters within the same composition, so
    // they must not remain in the text.
    await compose('ㄋㄧˇ');
    await compose('你好');
    await pressEnterInComposition();
    await endComposing('你好');
    await expectWords('你好');
    expect(sent).toEqual([]);
    await type('{Enter}');
    expect(sent).toEqual([{ content: '你好' }]);
  });

  test('the box grows with its text up to 150 pixels, and reports its height', async () => {
    const onInputHeightChange = vi.fn<() => void>();
    await openBox({ onInputHeightChange });
    // Ten line breaks make eleven rows, more than 150 pixels can show. The text arrives in one
    // step, so one report of the height is expected.
    await box.fill('行\n'.repeat(10));
    await expect.poll(() => onInputHeightChange.mock.calls.length).toBe(1);
    expect((await box.findElement()).clientHeight).toBe(150);
  });
});

describe('a message that was not sent', () => {
  test('stays apart from what is typed, and can be sent again', async () => {
    const { sent, settle } = await openBox();
    const words = Array.from({ length: 10 }, (_, at) => `第 ${at + 1} 行`).join('\n');
    await box.fill(words);
    await paste(await pictureFile('圖.png'), textFile('九月三家物流的對帳單（最終版）.txt'));
    await expect.element(attached).toHaveLength(2);
    await button('送出').click();
    // No click on the box comes before this: after a press on 送出 the focus has to be in the text
    // again.
    await type('next');

    // The refusal comes when the next message is already begun, so the failed one has to appear in
    // the list and leave 'next' alone.
    settle({ ok: false });
    await expect.element(unsent).toHaveTextContent('第 10 行');
    await expect.element(unsent.getByRole('alert')).toHaveTextContent('訊息未送出，請再試一次');
    await expect.element(unsent.getByRole('img')).toBeVisible();
    await expectWords('next');
    await expectAccessible(page.getByRole('main'));
    await button('再送一次').click();
    await type('!');
    expect(sent[0]?.assets).toMatchObject([{ name: '圖.png', isImage: true }, { isImage: false }]);
    // The second try carries the same text and the same attachments, without another upload by the
    // person.
    expect(sent[1]).toEqual(sent[0]);
    await expect.element(unsent).not.toBeInTheDocument();
    await expectWords('next!');
  });

  test('is not lost by a sign-out that was waiting for it', async () => {
    const { settle } = await openBox();
    await type('next{Enter}');
    // Asked while the send is still pending, and awaited after `settle`, because the answer
    // depends on how the send ends. `ask` plays a person who declines to leave.
    const signOut = pageUnsavedWork.mayLeave('sign-out', { ask: async () => false });
    settle({ ok: false });
    // Between the emptied box and the list of unsent messages, the text is held by the pending
    // promise given to `pageUnsavedWork`. The result is false because the failed message still
    // counts as unsaved.
    expect(await signOut).toBe(false);
  });

  test('is taken back into an empty box only', async () => {
    const { sent, settle } = await openBox();
    await paste(textFile('a.txt'));
    // Enter does nothing during an upload, so the test waits here until the file is there.
    await expect.element(button('送出')).toBeEnabled();
    // 乙 goes out with the file, and 丙 is already the start of the next message. It blocks 放回輸入框
    // until Backspace removes it.
    await type('乙{Enter}丙');
    settle({ ok: false });
    await expect.element(button('放回輸入框')).toBeDisabled();
    await type('{Backspace}');
    await button('放回輸入框').click();
    await expect.element(unsent).not.toBeInTheDocument();
    await type('丁{Enter}');
    // The attachment came back together with the text, and 丁 was typed behind it: '乙' becomes '乙丁'
    // with the same assets.
    expect(sent[1]).toEqual({ ...sent[0], content: '乙丁' });
  });

  test('returns to the box with the reason if it was too early, but not into what the person types', async () => {
    const { sent, settle } = await openBox();
    const tooEarly = { ok: false, isTooEarly: true, reason: 'AI 還在回覆' } as const;
    await type('問題一{Enter}');
    await expectWords('');
    settle(tooEarly);
    await expectWords('問題一');
    await expect.element(page.getByRole('listitem').filter({ hasText: 'AI 還在回覆' })).toBeVisible();
    // This sends '問題一？' and leaves '問題二' in the box. The second refusal therefore finds a box in
    // use, and the message goes to the list with its reason.
    await type('？{Enter}問題二');
    settle(tooEarly);
    await expect.element(unsent).toHaveTextContent(/問題一？.*AI 還在回覆/);
    await expectWords('問題二');
    // Coming back to the box or to the list is no new try: two presses of Enter make two sends.
    expect(sent).toHaveLength(2);
  });

  test('is kept for its own conversation if the person has opened another', async () => {
    const { settle, show } = await openBox();
    await type('private{Enter}');
    // The send of `c1` is still pending when its box is unmounted, so the outcome has to be kept
    // without that box.
    show({ place: 'c2', visit: 2 });
    settle({ ok: false, reason: '對話已封存' });
    await expect.element(page.getByText('訊息還在原對話裡，可以從那裡再送一次。')).toBeVisible();
    // `Screen` lists the unsent messages of the shown place, which is now `c2`.
    await expect.element(unsent).not.toBeInTheDocument();
    show({ place: 'c1', visit: 3 });
    await expect.element(unsent).toHaveTextContent(/private\s*對話已封存/);
  });

  test('disappears when the site turns out to have it', async () => {
    const { settle } = await openBox();
    await type('在這裡{Enter}');
    // Replaced by the listener that the list registers. Calling it plays the moment when the
    // message is found on the site.
    let turnUp = () => {};
    const endSearch = vi.fn<() => void>();
    const onSavedAfterAll = (listener: () => void) => {
      turnUp = listener;
      return endSearch;
    };
    settle({ ok: false, onSavedAfterAll });
    await expect.element(unsent).toBeVisible();
    // While the message is shown as unsent, the search for it has to go on.
    expect(endSearch).not.toHaveBeenCalled();
    turnUp();
    await expect.element(unsent).not.toBeInTheDocument();
    expect(endSearch).toHaveBeenCalledOnce();

    // The search reads at each new message, so it must not go on once the message was sent again.
    await type('還在嗎{Enter}');
    settle({ ok: false, onSavedAfterAll });
    await button('再送一次').click();
    // The count includes the search that ended above, so 2 means that the second one has ended
    // too.
    await expect.poll(() => endSearch.mock.calls.length).toBe(2);
  });

  test.each(['再送一次', '放回輸入框'])(
    'keeps its id after 「%s」, and is not called unsent after a refusal, if an earlier try may have been saved',
    async (name) => {
      const { sent, settle } = await openBox();
      await type('在嗎{Enter}');
      // The outcome names a `clientId` because this try may have been saved. The next try must
      // carry the same one, so that both can be known as one message.
      settle({ ok: false, reason: '沒有收到回應，訊息可能已經送出', clientId: 'same' });
      await button(name).click();
      // After 再送一次 the message is already on its way and this Enter finds an empty box. After
      // 放回輸入框 it is what sends the message. Both cases end with two sends.
      await type('{Enter}');
      settle({ ok: false, reason: '訊息未送出，請再試一次' });
      // The later refusal speaks for the second try alone. The first may still have arrived, so
      // the doubtful wording has to stay.
      await expect.element(unsent).toHaveTextContent('可能已經送出');
      expect(sent.map(({ clientId }) => clientId)).toEqual([undefined, 'same']);
    },
  );
});

describe('attachments', () => {
  test('copied cells are pasted as text, although the clipboard also has a picture of them', async () => {
    await openBox();
    // Carries the same cells as a picture, as plain text and as HTML, the way a spreadsheet copies
    // them.
    const clipboardData = new DataTransfer();
    clipboardData.items.add(await pictureFile('cells.png'));
    clipboardData.setData('text/plain', '品名\t數量');
    clipboardData.setData('text/html', '<table><tr><td>品名</td><td>數量</td></tr></table>');
    const event = new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true });
    (await box.findElement()).dispatchEvent(event);
    // An attachment would be drawn a moment later, so an empty list seen at once would prove
    // little.
    await nextFrames();
    // A scripted paste inserts no text by itself. An event that was not prevented shows that the
    // browser would do its normal paste of the text.
    expect([event.defaultPrevented, attached.elements()]).toEqual([false, []]);
  });

  test('Enter does nothing while a file is being uploaded, and a removed attachment fails silently', async () => {
    const { site, sent } = await openBox();
    // Both uploads stay open until `release`, so the test decides when they end.
    const bytes = await site.hold({ method: 'PUT' }, { times: 2 });
    await paste(await pictureFile('圖.png'), textFile('a.txt'));
    await expect.element(page.getByText(/^上傳中 \d+%$/)).toHaveLength(2);
    await type('hi{Enter}');
    // Its upload is still held. It ends after the attachment is gone, and must neither bring it
    // back nor disturb the message.
    await button('移除「圖.png」').click();
    await expect.element(attached).toHaveLength(1);
    // The pressed button disappeared with its attachment, so the focus is put back into the text
    // before Enter.
    await box.click();
    await type('{Enter}');
    await expectWords('hi');
    expect(sent).toEqual([]);

    await bytes.release();
    await expect.element(button('送出')).toBeEnabled();
    await type('{Enter}');
    // The size is 5 because the content of `textFile` is the five bytes of 'words'.
    expect(sent).toMatchObject([{ content: 'hi', assets: [{ name: 'a.txt', size: 5 }] }]);
    expect(await site.tables.assets.get(sent[0]!.assets![0]!.id)).toMatchObject({
      kind: 'file',
      isPermanent: true,
    });
  });

  test('a file whose upload failed holds the message until it is removed or picked again', async () => {
    const { site, sent, expectError } = await openBox();
    // One upload fails. With `times: 1` the same file gets through when it is pasted again.
    await site.disturb({ method: 'PUT', answer: { status: 500 }, times: 1 });
    await paste(textFile('a.txt'));
    await expectError('A picked file could not upload:');
    await expect.element(line).toHaveTextContent('「a.txt」上傳失敗，請再試一次');
    await expectAccessible(page.getByRole('main'));
    // The failed file is still in the box and its status is not 'done', so the message cannot go
    // without it unnoticed.
    await type('請看{Enter}');
    expect(sent).toEqual([]);

    await paste(textFile('a.txt'));
    await expect.element(line).not.toBeInTheDocument();
    await expect.element(button('送出')).toBeEnabled();
    await type('{Enter}');
    // The list has one entry: the second paste took the place of the failed one of the same name.
    expect(sent).toMatchObject([{ content: '請看', assets: [{ name: 'a.txt' }] }]);
  });

  test('a file that can never be sent leaves the box with its reason, and ten are the maximum', async () => {
    const { sent, expectError } = await openBox();
    // Pasted pictures all have the same name.
    await paste(new File(['words'], '假.png', { type: 'image/png' }), await pictureFile('假.png'));
    // The first file is called a PNG but contains the text 'words', so it is refused. The real
    // picture of the same name has to stay, which means that the name alone must not decide what
    // is removed.
    await expectError('A picked file could not upload:');
    await expect.element(line).toHaveTextContent('「假.png」無法上傳：不支援的圖片格式。');
    await expect.element(attached.getByRole('img', { name: '假.png' })).toHaveLength(1);
    await uploaded();
    await type('看這張{Enter}');
    expect(sent).toMatchObject([{ content: '看這張', assets: [{ name: '假.png' }] }]);

    await paste(...Array.from({ length: 11 }, (_, at) => textFile(`${at}.txt`)));
    await expect.element(line).toHaveTextContent('一則訊息最多附加 10 個圖片或檔案');
    await expect.element(attached).toHaveLength(10);
    await expect.element(button('附加檔案')).toBeDisabled();
    await uploaded();
    await type('{Enter}');
    // The notice about the eleventh file outlasts the first Enter, and is gone after the next
    // message with text.
    await expect.element(line).toHaveTextContent('一則訊息最多附加 10 個圖片或檔案');
    await type('還有一個{Enter}');
    await expect.element(line).not.toBeInTheDocument();
  });

  test('the paperclip attaches assets, unless attaching is blocked', async () => {
    const { sent, showAi } = await openBox();
    await button('附加檔案').click();
    // This picture comes from the `assets` seed in `openBox`.
    await button('沙丘').click();
    await button('加入（1）').click();
    // The picker returns the focus to where it was. The box moves it into the text before it opens
    // the picker, or Enter would press the paperclip again.
    await expect.element(box).toHaveFocus();
    await button('附加檔案').click();
    await expect.element(page.getByRole('dialog')).toBeVisible();

    // The block arrives while the picker is open, and has to close it as well as disable the
    // button.
    showAi({ attachBlockedBy: '目前離線，只能閱讀' });
    await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
    await expect.element(button('附加檔案')).toBeDisabled();
    await paste(textFile('a.txt'));
    await button('送出').click();
    // The asset that was attached before the block still goes out, even without text. The pasted
    // file was not added.
    expect(sent).toMatchObject([{ content: '', assets: [{ id: 'asset-dunes' }] }]);
  });

  test('a submit keeps the message in the box, which cannot be changed until the site has taken it', async () => {
    let answer: (isTaken: boolean) => void = () => {};
    const submitted: ChatSend[] = [];
    // Takes the place of `onSend` for a submit. The promise stays open until the test answers
    // whether the site took the message.
    const deliver = (message: ChatSend) => {
      submitted.push(message);
      return new Promise<boolean>((resolve) => (answer = resolve));
    };
    const { sent, show } = await openBox({
      keptAs: 'c1',
      sendMenu: ({ canSend, submit }) => (
        <button disabled={!canSend} onClick={() => void submit(deliver)}>
          排程傳送
        </button>
      ),
    });
    show({ visit: 2 });
    await box.click();
    await type('later');
    await paste(textFile('first.txt'));
    await uploaded();
    await expect.element(button('排程傳送')).toBeEnabled();
    await button('排程傳送').click();
    await box.click();
    // The text box is read-only during a submit and sending is blocked, so neither the sign nor
    // the Enter has an effect.
    await type('!{Enter}');
    await paste(textFile('second.txt'));
    await expectWords('later');
    await expect.element(attached).toHaveLength(1);
    await expect.element(button('附加檔案')).toBeDisabled();
    expect(button('移除「first.txt」').query()).toBeNull();
    // False means that the site did not take it: text and file stay, and the box can be changed
    // again.
    answer(false);
    await expect.element(button('排程傳送')).toBeEnabled();
    await expect.element(box).toHaveFocus();
    await expect.element(attached).toHaveTextContent('first.txt');

    await button('排程傳送').click();
    // The person may leave meanwhile, and must not be able to send it a second time when they return.
    show({ place: 'c2', keptAs: 'c2', visit: 3 });
    await expectWords('');
    // The box is a new one, but the state of the submit is kept under `keptAs`. So it is still
    // locked and shows the waiting text.
    show({ place: 'c1', keptAs: 'c1', visit: 4 });
    await box.click();
    await type('{Enter}');
    await expectWords('later');
    // The answer goes to a submit that began in a box unmounted since. The text and file of the
    // present box must go all the same.
    answer(true);
    await expectWords('');
    await expect.element(attached).toHaveLength(0);
    // Two submits were made, one refused and one taken, and neither press of Enter meanwhile led
    // to a send.
    expect([submitted.length, sent]).toEqual([2, []]);
    await type('next{Enter}');
    expect(sent).toEqual([{ content: 'next' }]);
  });
});

describe('in an AI conversation', () => {
  const draft = { messageId: 'm1', content: 'old', startedAt: 1 };

  async function openAiBox(ai: AiSendBoxParts = {}) {
    const onEditDraftEnded = vi.fn<() => void>();
    const opened = await openBox({ ai: { onEditDraftEnded, ...ai } });
    // A function, because the count has to be read anew at each check.
    return { ...opened, ends: () => onEditDraftEnded.mock.calls.length };
  }

  const old = { id: 'a1', isImage: false, name: 'old.txt', size: 1, mimeType: 'text/plain', url: '/old' };
  const editLine = page.getByText('修改提問');

  test('an edit names the message that it replaces, and gives the former text back when it was sent', async () => {
    const { showAi, sent, ends } = await openAiBox();
    await type('mine');
    await paste(textFile('own.txt'));
    await expect.element(attached).toHaveTextContent('own.txt');
    await uploaded();
    // The draft takes the place of 'mine' and own.txt, which are put aside until the edit ends.
    // The caret is placed at its end, so 'er' makes 'older'.
    showAi({ editDraft: { ...draft, assets: [old] } });
    await expect.element(page.getByRole('status').filter({ has: editLine })).toHaveTextContent('old');
    await expect.element(attached).toHaveTextContent('old.txt');
    await expectAccessible(page.getByRole('main'));
    await type('er{Enter}');
    expect([sent, ends()]).toEqual([[{ content: 'older', assets: [old], replacesMessageId: 'm1' }], 1]);
    // The box reports the end of the edit, and its parent takes the draft away. The former text
    // returns then.
    showAi({ editDraft: null });
    await expectWords('mine');
    await expect.element(attached).toHaveTextContent('own.txt');
    await expect.element(editLine).not.toBeInTheDocument();
  });

  test('Escape ends no edit. × does, and offers the changed text for copying', async () => {
    const { showAi, sent, ends, copied } = await openAiBox();
    await type('mine');
    showAi({ editDraft: draft });
    await type('er{Escape}');
    await expectWords('older');
    expect(ends()).toBe(0);
    await button('取消修改').click();
    showAi({ editDraft: null });
    await expectWords('mine');
    await button('複製修改的文字').click();
    // A cancelled edit loses no changed text: 'older' can be copied, while 'mine' is back in the
    // box.
    expect(copied).toEqual(['older']);
    await box.click();
    await type('{Enter}');
    // The message names no `replacesMessageId`, and the count of 1 comes from the cancelling.
    // Sending 'mine' ends no second edit.
    expect([sent, ends()]).toEqual([[{ content: 'mine' }], 1]);
  });

  test('an edit that was changed is still one when the person returns. Its box does not get back the former text, which is offered for copying', async () => {
    const { show, showAi, sent, ends, copied } = await openAiBox();
    // From here the text is kept under `c1`. The box needs a new mount for it, as `keptAs` and the
    // key belong together.
    show({ keptAs: 'c1', visit: 2 });
    await box.click();
    await type('mine');
    showAi({ editDraft: draft });
    await type('er');
    // The edit has changed text, so leaving must not end it. `ai: {}` also takes
    // `onEditDraftEnded` out of the props.
    show({ keptAs: 'c2', visit: 3, ai: {} });
    await expectWords('');
    await button('複製原本的文字').click();
    expect(copied).toEqual(['mine']);

    // The conversation is still being looked for when its box is shown again.
    show({ keptAs: 'c1', visit: 4 });
    await expectWords('older');
    // The same draft arrives after the box already shows 'older'. It must be joined to that text
    // and not write 'old' over it.
    showAi({ editDraft: draft });
    await expect.element(editLine).toBeVisible();
    await box.click();
    await type('!{Enter}');
    expect([sent, ends()]).toEqual([[{ content: 'older!', replacesMessageId: 'm1' }], 0]);
    await expectWords('');
  });

  test('an edit that was not changed ends when the person leaves', async () => {
    const { show, showAi, ends } = await openAiBox();
    show({ keptAs: 'c1', visit: 2 });
    await box.click();
    await type('mine');
    showAi({ editDraft: draft });
    // Nothing was changed in the draft, so there is nothing to keep. The `ai` parts stay in the
    // props here, so the callback can still be reached.
    show({ keptAs: 'c2', visit: 3 });
    await expect.poll(ends).toBe(1);
    showAi({ editDraft: null });
    show({ keptAs: 'c1', visit: 4 });
    await expectWords('mine');
  });

  test('emptying the box ends the edit and removes its attachments, but not those that the person attached', async () => {
    const { showAi, ends } = await openAiBox();
    await paste(textFile('own.txt'));
    await expect.element(button('移除「own.txt」')).toBeVisible();
    await uploaded();
    // A draft may start without text, as this one has just a file. Being empty at the start does
    // not end it.
    showAi({ editDraft: { ...draft, content: '', assets: [old] } });
    await expect.element(attached).toHaveTextContent('old.txt');
    expect(ends()).toBe(0);
    // It is the change to an empty text that ends the edit, so one letter is typed and removed
    // again.
    await type('x{Backspace}');
    await expect.element(attached).toHaveTextContent('own.txt');
    await expect.element(attached).toHaveLength(1);
    expect(ends()).toBe(1);
  });

  test('starts with the initial message, is filled only by a prompt that is picked later, and inserts spoken text at the caret', async () => {
    const { showAi } = await openAiBox({
      initialMessage: 'hello',
      starterPromptPick: { words: 'abcd', pickedAt: 1 },
      speech: ({ placeWords }) => <button onClick={() => placeWords('說', atPress())}>麥克風</button>,
    });
    await expectWords('hello ');
    // The pick with `pickedAt: 1` was there when the box was mounted and is ignored. A new
    // `pickedAt` makes it count, and its words replace 'hello '.
    showAi({ starterPromptPick: { words: 'abcd', pickedAt: 2 } });
    // The caret goes from 4 to 3, then the selection reaches back to 1 and covers 'bc'. The spoken
    // word replaces it, and '!' follows the word: 'a說!d'.
    await type('{ArrowLeft}{Shift>}{ArrowLeft}{ArrowLeft}{/Shift}');
    await button('麥克風').click();
    await type('!');
    await expectWords('a說!d');

    // The same words fill the box a second time, because the moment of the pick decides and not
    // its text.
    showAi({ starterPromptPick: { words: 'abcd', pickedAt: 3 } });
    await expectWords('abcd');
    onTestFinished(keepUndoInBox(document));
    showAi({ starterPromptPick: { words: '請寫週報', pickedAt: 4 } });
    await expectWords('請寫週報');
    await type('{Control>}z{/Control}');
    await expectWords('abcd');
  });

  test('a double press of 送出 does not stop the reply, and a streaming reply can be stopped', async () => {
    const stopWork = vi.fn<() => void>();
    const onStop = vi.fn<() => void>();
    const { show, showAi, sent } = await openAiBox({
      onStop,
      workStop: { label: '停止工作', stopping: false, onStop: stopWork },
    });
    await type('go');
    // After the first press the stop button may stand where 送出 was. The second press must not
    // count for it.
    await button('送出').dblClick();
    expect([sent.length, stopWork.mock.calls.length]).toEqual([1, 0]);
    await button('停止工作').click();
    expect(stopWork).toHaveBeenCalledOnce();

    showAi({ workStop: null });
    show({ sending: true });
    await button('中止回覆').click();
    expect(onStop).toHaveBeenCalledOnce();
    await expect.element(box).toHaveFocus();
    // A reply that may not be stopped from here leaves 送出 in its place, disabled while the reply
    // runs.
    showAi({ stoppable: false });
    await expect.element(button('送出')).toBeDisabled();

    // A press on 中止回覆 just when the reply ends must not send what was typed meanwhile.
    showAi({ stoppable: true });
    await type('next');
    await expect.element(button('中止回覆')).toBeVisible();
    // The clock stands still before the button changes, so the short hold cannot run out before it
    // is checked.
    stopTime();
    show({ sending: false });
    await expect.element(button('送出')).toBeDisabled();
    // The hold is over after this time, and 'next' can be sent on purpose.
    await passTime(300);
    await expect.element(button('送出')).toBeEnabled();
  });
});

describe('the `/` and `@` menus', () => {
  // Builds a menu whose items are plain strings, so that the label, the searched text and the
  // inserted name are all easy to follow. Just 週報 has a detail, which is why its row reads 週報工作流.
  const paletteOf = (trigger: string, ...items: string[]): PaletteCollection<string> => ({
    trigger,
    items,
    insertOf: (item) => trigger + item,
    lookupOf: (item) => item,
    labelOf: (item) => item,
    detailOf: (item) => (item === '週報' ? '工作流' : ''),
    noMatch: noneWords('沒有匹配的技能'),
  });
  // '<b>x</b>' has to appear as text and not as markup, `#` has no items, and the name under `$`
  // contains a character that turns the reading direction.
  const palettes = [
    paletteOf('/', 'archive', 'remove', 'review', '<b>x</b>'),
    paletteOf('@', '林怡君', '陳柏翰', '週報'),
    paletteOf('#'),
    paletteOf('$', '陳\u202E翰柏'),
  ];
  // Compares all rows in their order. Called without labels, it expects a closed menu. The row
  // that says nothing matches is an option too.
  const expectListed = (...labels: string[]) =>
    expect
      .poll(() =>
        page
          .getByRole('option')
          .elements()
          .map(({ textContent }) => textContent),
      )
      .toEqual(labels);

  test('the typed text filters the menu, and Enter picks an item before it sends', async () => {
    const { sent } = await openBox({ palettes });
    await type('/');
    await expectListed('archive', 'remove', 'review', '<b>x</b>');
    // The letters may lie apart: 'remove' has r, e and v in this order, 'archive' does not.
    // 'review' comes first because it begins with them.
    await type('{ArrowDown}rev');
    await expectListed('review', 'remove');
    await type('z');
    await expectListed('沒有匹配的技能');
    // With no match, Enter closes the menu and sends nothing.
    await type('{Enter}');
    await expectListed();
    // Backspace makes it '/rev' again and opens the menu. ArrowUp goes from the first of the two
    // rows round to the last, 'remove'.
    await type('{Backspace}{ArrowUp}{Enter}');
    await expectWords('/remove ');
    await type('{Enter}');
    await type('@陳柏翰請看{Enter}');
    // No name fits 大家, so the first Enter closes the menu and the second sends. The line before
    // needs one Enter, because its name is complete.
    await type('@大家請看{Enter}{Enter}');
    await expect
      .poll(() => sent.map(({ content }) => content))
      .toEqual(['/remove', '@陳柏翰請看', '@大家請看']);
  });

  test('Ctrl+Z takes back a picked name, spoken words and a second press on 編輯, each by itself', async () => {
    onTestFinished(keepUndoInBox(document));
    const speech: AiSendBoxParts['speech'] = ({ placeWords }) => (
      <button onClick={() => placeWords('說', atPress())}>麥克風</button>
    );
    const { showAi } = await openBox({ palettes, ai: { speech } });
    const undo = () => type('{Control>}z{/Control}');
    await type('請 @林{Enter}');
    await expectWords('請 @林怡君 ');
    await expectListed();
    await button('麥克風').click();
    await expectWords('請 @林怡君 說');
    await undo();
    await expectWords('請 @林怡君 ');
    await undo();
    await expectWords('請 @林');

    const edit = { messageId: 'm1', content: 'old', startedAt: 1 };
    showAi({ editDraft: edit });
    await type('er');
    // The same message with a later `startedAt` is a new start of the edit, which writes 'old'
    // again. One undo brings 'older' back.
    showAi({ editDraft: { ...edit, startedAt: 2 } });
    await expectWords('old');
    await undo();
    await expectWords('older');
  });

  test('Enter picks the item that was highlighted, also if others have come or gone meanwhile', async () => {
    const { show } = await openBox({ palettes });
    await type('@');
    await expectListed('林怡君', '陳柏翰', '週報工作流');
    // 吳思穎 now stands above the highlighted 林怡君. The highlight belongs to the item and not to the
    // row, so Enter still picks 林怡君.
    show({ palettes: [paletteOf('@', '吳思穎', '林怡君', '陳柏翰')] });
    await expectListed('吳思穎', '林怡君', '陳柏翰');
    await type('{Enter}@{ArrowDown}{ArrowDown}');
    // 陳柏翰 was highlighted in the third row and moves up to the second when 林怡君 goes.
    show({ palettes: [paletteOf('@', '吳思穎', '陳柏翰', '週報')] });
    await expectListed('吳思穎', '陳柏翰', '週報工作流');
    await type('{Enter}');
    await expectWords('@林怡君 @陳柏翰 ');

    await type('@');
    // The highlighted 吳思穎 itself is gone. Enter must not pick a neighbour that the person never
    // chose, so the text keeps its bare '@'.
    show({ palettes: [paletteOf('@', '陳柏翰', '週報')] });
    await expectListed('陳柏翰', '週報工作流');
    await type('{Enter}');
    await expectWords('@林怡君 @陳柏翰 @');
    await type('{ArrowUp}{Enter}');
    await expectWords('@林怡君 @陳柏翰 @週報 ');
  });

  test('the Enter that picks an item does not also send the message while it is held down', async () => {
    const { sent } = await openBox({ palettes });
    // The key goes down four times without a release. The first picks 'archive', and the others
    // are repeats, which the box does not send on.
    await type('請先看 /arc{Enter>4}{/Enter}');
    await expectWords('請先看 /archive ');
    expect(sent).toEqual([]);
    await type('{Enter}');
    expect(sent).toHaveLength(1);
  });

  test('a name in the menu shows a character that turns the reading direction', async () => {
    await openBox({ palettes });
    await type('$');
    await expectListed('陳[U+202E]翰柏');
  });

  test('the menu opens above the trigger, and a click keeps the text after the caret', async () => {
    await openBox({ palettes });
    await box.fill('第一行\n請 看一下');
    // Three steps to the left put the caret before 看. The space in front of it lets '@' open the
    // menu.
    await type('{ArrowLeft}{ArrowLeft}{ArrowLeft}@');
    await expectListed('林怡君', '陳柏翰', '週報工作流');
    await expectAccessible(page.getByRole('main'));
    const menu = (await page.getByRole('listbox').findElement()).getBoundingClientRect();
    const area = (await box.findElement()).getBoundingClientRect();
    // The box has two lines, so its middle is the top of the second, where the '@' stands. The
    // menu has to end there, within 8 pixels.
    expect(Math.abs(menu.bottom - (area.top + area.height / 2))).toBeLessThan(8);

    await page.getByRole('option', { name: '陳柏翰' }).click();
    await type('!');
    await expectWords('第一行\n請 @陳柏翰 !看一下');
  });

  test('the menu stays closed inside a word and without items, and closes on a space, Escape or a press elsewhere', async () => {
    await openBox({ palettes });
    // The texts add up in one box. The last two steps belong together: ArrowLeft closes the menu
    // by leaving the trigger, and returning with End must not open it again.
    for (const keys of ['x/', ' #', ' / ', ' /{Escape}', ' /{Backspace}', ' /{ArrowLeft}', '{End}']) {
      await type(keys);
      await expectListed();
    }
    await type(' @');
    await expect.element(page.getByRole('listbox')).toBeVisible();
    // The corner of the page has no control, so the press does nothing but take the focus from the
    // text, which closes the menu.
    await page.getByRole('main').click({ position: { x: 5, y: 5 } });
    await expectListed();
  });
});
