/*
 * Runs the AI agent app in a browser against a practice site and checks the send box, its settings
 * menu, sharing and speech from the person's side. Each test opens its own app with `openAiChat`,
 * acts on the page, and compares what is shown with the site's tables or with the requests it
 * received. `site.hold` and a script step with `hold` keep an answer back, so that the test can
 * act in between, while `site.disturb` makes a request fail. All three must be set up before the
 * action that sends the request.
 */
import { aiConversationEndpoints } from '@velmora/core/ai-agent/requests/ai-conversation-endpoints';
import { AI_CONVERSATIONS_PATH } from '@velmora/core/ai-agent/requests/ai-conversation-path';
import { paletteSkillsEndpoint } from '@velmora/core/ai-agent/requests/palette-skills-endpoint';
import { replyStreamEndpoints } from '@velmora/core/ai-agent/requests/reply-stream-endpoints';
import { taskEndpoints } from '@velmora/core/ai-agent/requests/task-endpoints';
import type {
  PlatformInterfaces,
  SoundPlaying,
  VoiceRecording,
} from '@velmora/core/platform/platform-interfaces';
import { speechEndpoints } from '@velmora/core/speech/speech-endpoints';
import { aiConversationIdOf, aiSiteRows } from '@velmora/test-kit/ai-agent/ai-rows';
import { openAiChat } from '@velmora/test-kit/ai-agent/open-ai-chat';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { clickSteadily } from '@velmora/test-kit/mouse';
import { setOnline } from '@velmora/test-kit/set-online';
import { describe, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import app from '../ai-agent-app';

/**
 * The numbers follow the order of the rows in `data`: 1 is the chat 預算草案 and 2 is the task 植栽提案.
 * If those rows change places, CHAT and TASK open the wrong ones.
 */
const [CHAT, TASK] = [1, 2].map(aiConversationIdOf) as [string, string];
const at = (id: string) => `/ai-agent/conversation/${id}`;
const folder = (id: string, name: string) => ({ id, name, user_id: 'lin', kind: 'cloud', path: '/' });

/**
 * The task has its own model and level, both different from 自動, so a test can tell whether the
 * label shows the task's settings or those of the chat. Its row names no Environment, so the label
 * begins with 環境：無.
 */
const data = {
  ...aiSiteRows(
    { title: '預算草案', says: ['桂花要多少錢？', '一株 850 元。'] },
    {
      title: '植栽提案',
      says: ['寫提案'],
      row: { mode: 'task', model: 'practice-deep', thinking_level: 'high' },
    },
  ),
  work_folders: [folder('site', 'Site'), folder('books', 'Books')],
};

/**
 * The pattern is tied to the start only, because an item's name can go on after the label, as in
 * Books雲端. The name is not escaped, so it must hold no characters that are special in a pattern.
 */
const choice = (name: string) => page.getByRole('menuitemradio', { name: new RegExp(`^${name}`) });
const act = (name: string) => page.getByRole('menuitem', { name });
/**
 * The label goes on with the current values, so only its fixed beginning is matched. The locator
 * is resolved at each use and therefore keeps finding the button after a choice has changed the
 * label.
 */
const settings = page.getByRole('button', { name: /^設定：/ });
/**
 * Reads the label because the visible text of the button is shorter, for example 練習・深入 · 低. The
 * words must stand together in the label, so a longer fragment also checks the order of the
 * settings.
 */
const expectSettings = (words: string) =>
  expect.element(settings).toHaveAttribute('aria-label', expect.stringContaining(words));
const refusal = (message: string) => ({ status: 422, body: { message } });

describe('the settings menu', () => {
  test('creates an Environment, in which the task then works', async () => {
    const { site, openSetting } = await openAiChat({ app, data, at: at(TASK) });
    await expectSettings('設定：環境：無');
    await openSetting('環境');
    await act('建立環境').click();
    // The name is typed at whatever has the focus, so the field must have it before the first key.
    await expect.element(page.getByTestId('environment-create-name')).toHaveFocus();
    await userEvent.keyboard('Garden{Enter}');
    await expectSettings('環境：Garden');
    // The site makes the id of the new Environment, so the test looks it up by name and then
    // expects the same id in the task's row.
    const created = await site.tables.work_folders.find({ name: 'Garden' });
    await expect
      .poll(() => site.tables.ai_conversations.get(TASK))
      .toMatchObject({ work_folder_id: created!.id });
    await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  });

  test('after a choice, typing goes on in the send box, and the menu closes', async () => {
    const { openSetting, box } = await openAiChat({ app, data });
    await box.click();
    await userEvent.keyboard('規劃');
    await openSetting('模型');
    await choice('練習・深入').click();
    // There is no click on the box before this. The words reach it only if the choice gave the
    // focus back, with the cursor still after 規劃.
    await userEvent.keyboard('中庭 ');
    await expect.element(box).toHaveValue('規劃中庭 ');
    await expect.element(settings).toHaveAttribute('aria-expanded', 'false');
    await expectSettings('模型：練習・深入');
  });

  test('starts a task with the chosen settings, shows its work, and stops it', async () => {
    const { site, send, box, button, openSetting } = await openAiChat({ app, data });
    await expectSettings('設定：任務模式：關閉、環境：無、模型：自動、思考層級：自動');
    await openSetting('模型');
    await expectAccessible();
    await choice('練習・深入').click();
    await openSetting('思考層級');
    await choice('低').click();
    await openSetting('環境');
    // Books comes first although `data` lists Site first, so this checks the order of the menu
    // too. 雲端 is how the kind `cloud` is shown.
    await expect.element(page.getByRole('menu')).toHaveTextContent('Books雲端Site雲端');
    await choice('Site').click();
    await page.getByTestId('task-mode-toggle').click();
    await userEvent.keyboard('{Escape}');
    await expect.element(settings).toHaveTextContent('練習・深入 · 低');

    // This hold is never released, so the task is still at work when the test stops it. The script
    // must be in place before the message that starts the task.
    await site.services.agent.script([{ subtask: '量尺寸', steps: [{ hold: 'for ever' }] }]);
    await send('規劃中庭');
    await expect.element(page.getByTestId('work-status')).toHaveTextContent(/量尺寸\d+ 秒/);
    const [start] = await site.askedFor(taskEndpoints.start);
    expect(start?.body).toMatchObject({
      model: 'practice-deep',
      thinking_level: 'low',
      work_folder_id: 'site',
    });
    // 環境 now follows 設定： directly. Once the conversation is a task, the label no longer names
    // 任務模式, which came first before the message was sent.
    await expectSettings('設定：環境：Site、模型：練習・深入、思考層級：低');

    await clickSteadily(button('停止工作'), 2, 400);
    // Typed without a click on the box, so stopping must have moved the focus there. The text must
    // also survive the change to 工作已停止, which is why the box is read after it.
    await userEvent.keyboard('改種桂花');
    await expect.element(page.getByTestId('work-status')).toHaveTextContent('工作已停止');
    await expect.element(box).toHaveValue('改種桂花');
    await expect.element(button('送出')).toBeVisible();
  });

  test("shows a task's own model, saves a change, reverts a failed one, and restores the chat's own choices", async () => {
    const { site, button, openSetting } = await openAiChat({ app, data, at: at(TASK) });
    await expect.element(settings).toHaveTextContent('練習・深入 · 高');
    await expectAccessible();
    await openSetting('模型');
    // A new chat can leave the model at 自動, but a task has a definite one, so its menu does not
    // offer that choice.
    await expect.element(choice('自動')).not.toBeInTheDocument();
    await choice('練習・快速').click();
    await expect
      .poll(async () => (await site.tables.ai_conversations.get(TASK))?.model)
      .toBe('practice-swift');

    // Set only after the new model has reached the table. Any earlier, the refusal could hit that
    // save as well, since both changes go to the same path.
    await site.disturb({
      method: 'PUT',
      path: `${AI_CONVERSATIONS_PATH}/${TASK}`,
      answer: refusal('方案不含這個層級'),
    });
    await openSetting('思考層級');
    await choice('中').click();
    await expect.element(page.getByText('方案不含這個層級')).toBeVisible();
    // Only the refused change is taken back: the level returns from 中 to 高, while the model saved
    // before it stays 練習・快速.
    await expect.element(settings).toHaveTextContent('練習・快速 · 高');

    await button(/^預算草案/).click();
    // What was chosen for the task must not leak into the chat, which has made no choice of its
    // own.
    await expectSettings('模型：自動、思考層級：自動');
  });

  test("saves and removes a task's Environment, and allows no change offline", async () => {
    const { site, openSetting } = await openAiChat({ app, data, at: at(TASK) });
    const savedFolder = async () => (await site.tables.ai_conversations.get(TASK))?.work_folder_id;
    await expectSettings('設定：環境：無');
    await openSetting('環境');
    await choice('Books').click();
    await expectSettings('環境：Books');
    // Read once and not polled, so the site must already have saved the choice when the label
    // shows it.
    expect(await savedFolder()).toBe('books');

    await openSetting('環境');
    await act('拿掉環境').click();
    await expectSettings('環境：無');
    expect(await savedFolder()).toBeNull();

    setOnline(false);
    await openSetting('環境');
    await expect.element(choice('Books')).toHaveAttribute('aria-disabled', 'true');
  });

  test('a message waits for the chosen Environment, even if the person has been in another app meanwhile', async () => {
    const { site, router, openSetting, send, messagesWith } = await openAiChat({
      ...{ app, data, at: at(TASK) },
      apps: { document: () => <h1>文檔</h1> },
    });
    // The task starts with a saved Environment other than the one chosen below. A message that did
    // not wait would therefore let the task work in Site although the person had picked Books.
    await site.tables.ai_conversations.patch(TASK, { work_folder_id: 'site' });
    await expectSettings('環境：Site');
    const { path } = aiConversationEndpoints.update;
    await site.disturb({ method: 'PUT', path, answer: refusal('環境已刪除') });
    // Together with the refusal above, this decides both when the answer comes and what it is: the
    // change to Books stays open until the release and then fails.
    const held = await site.hold(aiConversationEndpoints.update);
    await openSetting('環境');
    await choice('Books').click();
    // The change must have reached the site before the person leaves, or the test would not show
    // that a change under way outlasts the visit to the other app.
    await held.arrived();
    await router.navigate('/document');
    await expect.element(page.getByRole('heading', { name: '文檔' })).toBeVisible();
    await router.navigate(at(TASK));
    await send('刪掉舊檔');
    // The message is on the page while the change is still held, so the person sees it although it
    // has not been sent.
    await expect.poll(() => messagesWith('刪掉舊檔')).toHaveLength(1);
    await held.release();
    await expect.element(page.getByTestId('unsent-message')).toHaveTextContent('環境沒有換成');
    // After the refusal the message stays unsent with its reason. It is not sent to work in the
    // former Environment instead.
    expect(await site.askedFor(taskEndpoints.saveMessage)).toEqual([]);
  });

  test("does not say that a task has no Environment until the person's Environments have synced", async () => {
    const { site } = await openAiChat({
      ...{ app, data, at: at(TASK) },
      // The task's row names an Environment, but with the sync paused the app does not have the
      // list of Environments yet. It must say 讀取中…, since 無 would be untrue.
      async prepare(practiceSite) {
        await practiceSite.tables.ai_conversations.patch(TASK, { work_folder_id: 'site' });
        await practiceSite.sync.pause();
      },
    });
    await expectSettings('環境：讀取中…');
    await site.sync.resume();
    await expectSettings('環境：Site');
  });

  test('offers the Default Environment on the desktop, and not "none"', async () => {
    // Having `folderPicking` is what makes the chat offer 預設環境; without it the other tests see 無.
    // The cast allows an object with just two of the methods, and the `null` makes the later
    // change to the default fail.
    const folderPicking = {
      defaultFolder: async () => null,
      wslDistributions: async () => [],
    } as unknown as PlatformInterfaces['folderPicking'];
    const { openSetting } = await openAiChat({ app, data, platform: { folderPicking } });
    await expectSettings('環境：預設環境');
    await openSetting('環境');
    // The default is already in use here, so there is nothing to change back to. The item appears
    // only after Books has been chosen.
    await expect.element(act('改用預設環境')).not.toBeInTheDocument();
    await choice('Books').click();

    await openSetting('環境');
    await expect.element(act('拿掉環境')).not.toBeInTheDocument();
    await act('改用預設環境').click();
    await expect.element(page.getByText('無法使用預設環境，請稍後再試')).toBeVisible();
    // When no default folder can be had, the earlier choice stays, so the person is not left
    // without an Environment.
    await expectSettings('環境：Books');
  });

  test('disables 任務模式 for an Agent whose replies come from a workflow', async () => {
    const siteAgents = [{ id: 'desk', name: '客服', answeredByWorkflow: true }];
    const { button } = await openAiChat({ app, data: { siteAgents } });
    await button(/^客服/).click();
    await expect.element(page.getByTestId('send-box-notice')).toHaveTextContent('不能使用任務模式');
    await settings.click();
    await expect.element(page.getByTestId('task-mode-toggle')).toBeDisabled();
    // The Environment is gone from the menu altogether, whereas 任務模式 stays visible but disabled,
    // with the notice giving the reason.
    await expect.element(button(/^環境：/)).not.toBeInTheDocument();
  });
});

test('"/" lists the skills of the Agent, even if it is typed before they are read', async () => {
  const siteAgents = [{ id: 'desk', name: '客服', answeredByWorkflow: true }];
  const { site, box, button } = await openAiChat({ app, data: { siteAgents } });
  // The app asks for skills once when it opens. That request must be over before the hold is set,
  // or the hold could catch it and not the one for 客服.
  await expect.poll(() => site.askedFor(paletteSkillsEndpoint)).toHaveLength(1);
  const held = await site.hold(paletteSkillsEndpoint);
  await button(/^客服/).click();
  await held.arrived();
  await box.click();
  await userEvent.keyboard('/');
  await expect.element(box).toHaveValue('/');
  await held.release();
  // No further key is pressed after the release, so the list must open by itself for the "/" that
  // is already in the box.
  await page.getByRole('option').first().click();
  // The choice completes the "/" to a whole command with one space after it, so that the person
  // can type on. The pattern leaves the name of the skill open.
  await expect.poll(() => (box.element() as HTMLTextAreaElement).value).toMatch(/^\/\S+ $/);
});

test('each conversation keeps its unsent text, also an edit, and typing is not interrupted when a draft becomes a conversation', async () => {
  const { site, box, button, messagesWith } = await openAiChat({ app, data: { ...data, work_folders: [] } });
  await box.click();
  await userEvent.keyboard('問到一半');
  await button(/^預算草案/).click();
  await expect.element(box).toHaveValue('');
  // 編輯 puts the sent message into the box with the cursor at its end, so 兩株 is added to it. That
  // unsent edit must still be there after the visit to the other chat.
  await button('編輯').click();
  await expect.element(box).toHaveValue('桂花要多少錢？');
  await userEvent.keyboard('兩株');

  await button('開啟 AI 對話').click();
  await expect.element(box).toHaveValue('問到一半');
  const script = await site.services.agent.script([{ hold: 'start' }, { say: '你好' }]);
  await userEvent.click(box);
  // Enter and the next words are one run of keys, so typing goes on at once after sending, while
  // the draft is still becoming a conversation.
  await userEvent.keyboard('{Enter}下一句');
  await script.reached('start');
  await expect.poll(() => messagesWith('問到一半')).toHaveLength(1);
  await userEvent.keyboard('還在打');
  // Nothing has clicked the box since Enter. If the box were built anew for the created
  // conversation, the focus or the words typed in between would be lost.
  await expect.element(box).toHaveValue('下一句還在打');
  await expect.element(box).toHaveFocus();
  await script.release('start');

  await button(/^預算草案/).click();
  await expect.element(box).toHaveValue('桂花要多少錢？兩株');
  await site.services.agent.script([{ say: '一千元。' }]);
  await userEvent.click(box);
  await userEvent.keyboard('{Enter}');
  // Enter on an edited message must use the request that asks again, not the one for a new
  // message.
  await expect.poll(() => site.askedFor(replyStreamEndpoints.askAgain)).toHaveLength(1);
  // Both replies must end before the test's site is closed.
  await expect.poll(() => messagesWith('一千元。')).toHaveLength(1);
  await expect.element(page.getByRole('button', { name: /正在回覆|中止回覆/ })).not.toBeInTheDocument();
});

test('分享對話 keeps a save that ends after it was closed, and shows an error', async () => {
  const { site, button, copied } = await openAiChat({ app, data, at: at(CHAT) });
  const isPublic = page.getByRole('checkbox', { name: /公開分享/ });
  await button('分享對話').click();
  await expect.element(page.getByText(/目前別人打不開這個連結/)).toBeVisible();
  await button('複製連結').click();
  expect(copied).toEqual([`${site.address}/ai-conversation/${CHAT}`]);
  await expectAccessible();

  // Keeps the save open while the dialog is closed. Its result has to reach the dialog that is
  // opened afterwards, which shows the box checked.
  const held = await site.hold(aiConversationEndpoints.saveVisibility);
  await isPublic.click();
  await expect.element(isPublic).toBeDisabled();
  await button('關閉').click();
  await held.release();
  await button('分享對話').click();
  await expect.element(isPublic).toBeChecked();

  await site.disturb({
    path: `${AI_CONVERSATIONS_PATH}/${CHAT}/visibility`,
    answer: refusal('現在不能更改'),
  });
  await isPublic.click();
  await expect.element(page.getByTestId('share-public-error')).toHaveTextContent('現在不能更改');
  // The refused click tried to end the sharing. The conversation is still public on the site, so
  // the box must be checked again.
  await expect.element(isPublic).toBeChecked();
});

test('分享對話 closes when the person goes back to another conversation', async () => {
  const { router, button, path } = await openAiChat({ app, data, at: at(CHAT) });
  // Puts the task after the chat in the history, so that the step of -1 below leads back to the
  // chat with the dialog still open.
  await router.navigate(at(TASK));
  await expect.element(page.getByRole('heading', { name: '植栽提案' })).toBeVisible();
  await button('分享對話').click();
  const dialog = page.getByRole('dialog', { name: '分享對話' });
  await expect.element(dialog).toBeVisible();

  await router.navigate(-1);
  await expect.poll(path).toBe(at(CHAT));
  await expect.element(page.getByRole('heading', { name: '預算草案' })).toBeVisible();
  await expect.element(dialog).not.toBeInTheDocument();
});

describe('speech input', () => {
  // Stands in for a microphone: every recording is the same small file, and its length is measured
  // by the clock, which the test moves.
  const voiceRecording: VoiceRecording = {
    start: async () => {},
    stop: async () => new File(['sound'], 'recording.webm', { type: 'audio/webm' }),
    cancel() {},
  };
  const microphone = page.getByTestId('speech-input');

  test('is not offered while the site has it turned off', async () => {
    const soundPlaying: SoundPlaying = { play: async () => 'ended', stop() {} };
    const { button } = await openAiChat({
      app,
      data,
      at: at(CHAT),
      platform: { voiceRecording, soundPlaying },
    });
    // Waits until the reply and its buttons are there. Otherwise the two checks below would also
    // pass on a page that has not loaded yet.
    await expect.element(button('重新產生')).toBeInTheDocument();
    await expect.element(microphone).not.toBeInTheDocument();
    await expect.element(button('朗讀')).not.toBeInTheDocument();
  });

  test('inserts spoken text in place of the selection, and sending waits for it', async () => {
    const { site, box, button } = await openAiChat({
      app,
      data,
      at: at(CHAT),
      seed: ['speech'],
      platform: { voiceRecording },
    });
    await expect.element(button('重新產生')).toBeInTheDocument();
    await box.fill('前○後');
    // Selects only the ○, from position 1 to 2. The spoken text must replace it and leave 前 and 後
    // around it, as the pattern further down checks.
    ((await box.findElement()) as HTMLTextAreaElement).setSelectionRange(1, 2);

    // Without fake timers this stops only the date, so waiting and polling work as usual. The test
    // can then make a recording two seconds long without waiting for it.
    vi.setSystemTime(Date.now());
    onTestFinished(() => void vi.useRealTimers());
    await microphone.click();
    await expect.element(button('送出')).toBeDisabled();
    // If the connection is lost for a moment, the recording continues.
    setOnline(false);
    await expect.element(button('目前離線,無法送出訊息')).toBeVisible();
    await expect.element(microphone).toBeVisible();
    setOnline(true);
    vi.setSystemTime(Date.now() + 2000);
    const held = await site.hold(speechEndpoints.speechInput);
    await microphone.click();
    await held.arrived();
    // The person moves to another input before the spoken text arrives. The focus must stay there.
    const search = page.getByRole('textbox', { name: '搜尋對話' });
    await search.click();
    await held.release();
    await expect.poll(() => (box.element() as HTMLTextAreaElement).value).toMatch(/^前[^○]+後$/);
    await expect.element(search).toHaveFocus();
    await expect.element(button('送出')).toBeEnabled();

    // The date stands still, so start and stop fall on the same moment and the recording has no
    // length. It must be refused before it is sent, which is why the site still knows of one
    // request.
    await microphone.click();
    await microphone.click();
    await expect.element(page.getByText('錄音太短，沒有送出。')).toBeVisible();
    expect(await site.askedFor(speechEndpoints.speechInput)).toMatchObject([
      { body: { ai_conversation_id: CHAT } },
    ]);

    // A recording that started before the site had created the new conversation continues.
    await button('開啟 AI 對話').click();
    const script = await site.services.agent.script([{ hold: 'start' }, { say: '你好' }]);
    await userEvent.click(box);
    await userEvent.keyboard('早安{Enter}');
    await script.reached('start');
    await microphone.click();
    await expect.element(page.getByTestId('speech-input-cancel')).toBeVisible();
    await script.release('start');
    await expect.element(page.getByText('你好', { exact: true })).toBeVisible();
    vi.setSystemTime(Date.now() + 2000);
    await microphone.click();
    // Sending 早安 emptied the box, so any text in it now comes from the recording.
    await expect.poll(() => (box.element() as HTMLTextAreaElement).value).not.toBe('');
    const [, named] = await site.askedFor(speechEndpoints.speechInput);
    // The recording must name the conversation that was created while it ran, not the chat that
    // was open earlier in the test.
    expect(named).toMatchObject({ body: { ai_conversation_id: expect.not.stringContaining(CHAT) } });
  });

  test('reads a reply aloud, can stop it offline, and reports an error of the site', async () => {
    const played: number[] = [];
    const soundPlaying: SoundPlaying = {
      // The promise never settles, so the clip counts as playing until the person stops it. Each
      // call notes its rate, so `[1]` means one clip at rate 1.
      play: (_clip, rate) => new Promise(() => played.push(rate)),
      stop() {},
    };
    const { site, button } = await openAiChat({
      app,
      data,
      at: at(CHAT),
      seed: ['speech'],
      platform: { soundPlaying },
    });
    await button('朗讀').click();
    await expect.poll(() => played).toEqual([1]);
    expect(await site.askedFor(speechEndpoints.speak)).toMatchObject([
      { body: { text: '一株 850 元。', ai_conversation_id: CHAT } },
    ]);

    setOnline(false);
    await button('停止朗讀').click();
    // The pattern fits both 朗讀 and 停止朗讀. Offline a reply can be stopped, which needs no site, but
    // after that reading aloud is not offered.
    await expect.element(button(/朗讀$/)).not.toBeInTheDocument();

    setOnline(true);
    await site.disturb({ path: speechEndpoints.speak.path, answer: refusal('點數不足') });
    await button('朗讀').click();
    await expect.element(page.getByText('點數不足')).toBeVisible();
    const toast = await page.getByRole('listitem').filter({ hasText: '點數不足' }).findElement();
    const boxTop = (await page.getByTestId('send-box').findElement()).getBoundingClientRect().top;
    // Positions grow downwards, so the message lies wholly above the send box and does not cover
    // what the person types.
    expect(toast.getBoundingClientRect().bottom).toBeLessThan(boxTop);
  });
});
