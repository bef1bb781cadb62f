/*
 * Runs the AI agent app in a browser against a simulated site and checks the panel beside a
 * conversation: its sections, the outputs of a task, points, scheduled work and the environment. A
 * test opens a seeded conversation through openConversation, or through openInFolder when it needs
 * a folder and a computer. It then changes rows, answers or the connection through the returned
 * site and waits for the page to follow. Because the changes reach the page asynchronously, most
 * checks poll. The order of steps matters wherever a sync or a request is held.
 */
import { describe, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';

import { environmentAllowancesEndpoint } from '@velmora/core/ai-agent/environments/allowance-requests';
import { scheduledWorkEndpoints } from '@velmora/core/ai-agent/scheduled-work/scheduled-work-endpoints';
import type { LocalFolderActions, RunningRecording } from '@velmora/core/platform/local-folder-actions';
import { SEEDED_AI } from '../../../../practice-site/src/features/ai-agent/seed/seeded-conversations';
import { openApp, type OpenAppOptions } from '@velmora/test-kit/apps/open-app';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { expectBriefly } from '@velmora/test-kit/expect-briefly';
import { setOnline } from '@velmora/test-kit/set-online';

import AiAgentApp from '../ai-agent-app';

const TASK = SEEDED_AI.task;
/**
 * A locator looks up its element each time it is used. That is why panel and commands can be
 * created before any app is open and still find the right element after a navigation.
 */
const part = (testId: string) => page.getByTestId(testId);
const panel = part('side-panel');
const button = (name: string | RegExp) => page.getByRole('button', { name });
/**
 * Reads the page at once, without waiting, and gives an empty array if nothing matches. Wrap it in
 * expect.poll when the content may still be on its way.
 */
const textsOf = (testId: string) =>
  part(testId)
    .elements()
    .map((element) => element.textContent);
const titles = () => textsOf('section-title');

/**
 * The options are spread last and replace whole keys: a test that passes its own `at` or `seed`
 * loses the default instead of adding to it.
 */
function openConversation(id: string, options: Partial<OpenAppOptions> = {}) {
  return openApp({ app: AiAgentApp, at: `/ai-agent/conversation/${id}`, seed: ['aiAgent'], ...options });
}

describe('the frame of the panel', () => {
  test("keeps the person's order and collapsed parts, even for parts that a conversation does not show", async () => {
    // The saved order names just two sections. The others keep their neighbours: 匯出對話資訊 stays
    // behind 點數消耗, and 進度 to 前文摘要 stay behind 目標.
    await openConversation(TASK, {
      memory: {
        'ai:ulin:sidePanelOrder': '["point-usage","goals"]',
        'ai:ulin:sidePanel:contextCollapsed': '1',
      },
    });
    await expect
      .poll(titles)
      .toEqual(['點數消耗', '匯出對話資訊', '目標', '進度', '產出', '背景資料', '前文摘要']);
    await expect.element(part('task-context-item').first()).not.toBeVisible();
    await expectAccessible(panel);

    await button(/^點數消耗/).click();
    expect(localStorage.getItem('ai:ulin:sidePanel:point-usageCollapsed')).toBe('1');

    // This conversation shows no goals, although the saved order names them. It is the case in
    // which a careless save would drop a section that is not on the page.
    await button(/每週的提醒/).click();
    await expect.poll(titles).toEqual(['排程工作', '點數消耗', '匯出對話資訊']);
    // Dropping 點數消耗 on the title of 排程工作 puts it in front of that section, so the first two titles
    // change places and 匯出對話資訊 stays last.
    await userEvent.dragAndDrop(
      part('point-usage').getByTestId('section-grip'),
      part('scheduled-work-section').getByTestId('section-title'),
    );
    await expect.poll(titles).toEqual(['點數消耗', '排程工作', '匯出對話資訊']);
    // The goals still follow point-usage in storage although they were not visible during the
    // drag. So a drag has to edit the saved list, not replace it with the titles on the page.
    expect(localStorage.getItem('ai:ulin:sidePanelOrder')).toContain('"point-usage","goals"');
  });

  test('remembers whether it is open if it fits beside the chat, and starts closed if it would cover it', async () => {
    // The size of the viewport outlasts a test. Registering the reset before the first change
    // restores the width for later tests even if a check below fails.
    onTestFinished(() => page.viewport(1280, 800));
    await openConversation(TASK);
    await expect.element(panel).toBeVisible();

    await page.viewport(800, 600);
    await expect.element(panel).not.toBeInTheDocument();
    await button('打開對話資訊').click();
    // At 800 pixels the open panel covers the chat, so the chat is hidden rather than made
    // narrower.
    await expect.element(part('ai-main-area')).not.toBeVisible();
    await button(/每週的提醒/).click();
    await expect.element(panel).not.toBeInTheDocument();
    // Opening the panel and having it closed by a change of conversation at the narrow width
    // stores nothing. Otherwise a visit in a small window would decide what the person sees in a
    // wide one.
    expect(localStorage.getItem('ai:taskPanelVisible')).toBeNull();

    await page.viewport(1280, 800);
    // With nothing stored, the panel is open again at the wide width, which is why its close
    // button can be pressed here. This press is a choice to remember, so it stores '0'.
    await part('side-panel-close').click();
    await expect.element(panel).not.toBeInTheDocument();
    expect(localStorage.getItem('ai:taskPanelVisible')).toBe('0');
  });
});

describe('the Task Panel', () => {
  test('shows running work before finished work, and updates the duration', async () => {
    const { site } = await openConversation(TASK);
    // The finished Subtasks are folded behind this button. Without the press, their times and
    // states would not be on the page for the two reads below, which do not wait.
    await button('已結束 4 項').click();
    expect(textsOf('task-subtask-time')).toEqual(['48 秒', '3 分 34 秒', '1 分 35 秒', '6 分 12 秒']);
    expect(textsOf('task-state')).toEqual(['完成', '完成', '失敗', '完成']);

    const failed = (await site.tables.ai_task_subtasks.find({ state: 'failed' }))!;
    // Without a goal the Subtask moves under 其他, and because it runs, that heading comes before
    // those of the goals. A start time of now makes its duration short and still counting.
    await site.tables.ai_task_subtasks.patch(failed.id, {
      state: 'running',
      goal_id: null,
      started_at: new Date().toISOString(),
    });
    await expect.poll(() => textsOf('task-progress-heading')).toEqual(['其他', '收齊報價', '寫出比較與建議']);
    await expect.element(panel.getByRole('img', { name: '進行中' })).toBeVisible();
    // The running Subtask is listed first, so the first time is the one that must change. No row
    // is patched after this point, so the new text has to come from the clock.
    const [time] = textsOf('task-subtask-time');
    await expect.poll(() => textsOf('task-subtask-time')[0]).not.toBe(time);
  });

  test('opens a text, a file and a link, and closes the dialog of a text that has become a link', async () => {
    const { site, copied, saved, path } = await openConversation(TASK, { apps: { board: () => <main /> } });
    await panel.getByRole('button', { name: /木作報價比較/ }).click();
    await expect.element(part('task-output-content').getByRole('table')).toBeVisible();
    await expectBriefly(part('task-output-copy').filter({ hasText: '已複製' }), () =>
      part('task-output-copy').click(),
    );
    expect(copied[0]).toMatch(/^# 木作報價比較/);

    const writing = (await site.tables.ai_task_outputs.find({ kind: 'writing' }))!;
    // The output changes its kind while its dialog is open. A link has no text for the dialog to
    // show, so the dialog must close by itself.
    await site.tables.ai_task_outputs.patch(writing.id, {
      kind: 'app_thing',
      thing_type: 'board',
      link: '/board/7',
    });
    await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();

    // The file is opened offline and the dialog stays open while the connection returns. The
    // download must then work without opening the file again.
    setOnline(false);
    await panel.getByRole('button', { name: /木作報價單/ }).click();
    await expect.element(part('asset-output')).toHaveTextContent('需要連線才能查看');
    setOnline(true);
    await part('asset-output-download').click();
    expect(saved).toMatchObject([{ name: '木作報價單.pdf' }]);
    await part('asset-output-close').click();

    // A resource that the site answers with 404 gets other words than one that cannot be reached
    // offline, since waiting for a connection would not help.
    await site.disturb({ path: '/media-editor/api/assets/asset-dawn', answer: { status: 404 } });
    await panel.getByRole('button', { name: /完工後的視野/ }).click();
    await expect.element(part('asset-output')).toHaveTextContent('無法開啟這個資源。');
    await userEvent.keyboard('{Escape}');

    // The same button opened a dialog at the start of the test. Now that the row is a link, it
    // must navigate instead.
    await panel.getByRole('button', { name: /木作報價比較/ }).click();
    await expect.poll(path).toBe('/board/7');
  });

  test('calls no list empty while it is read after a visit to another app', async () => {
    const { router } = await openConversation(TASK, { apps: { board: () => <main /> } });
    const output = part('task-output').first();
    await expect.element(output).toBeVisible();
    await router.navigate('/board/7');
    // Waits until the panel is really gone. Otherwise the check after the way back could be met by
    // the old element, and the lists would never have been read anew.
    await expect.element(output).not.toBeInTheDocument();

    const seen = new Set<string>();
    // An empty notice may show for just a moment, which polling could miss. The observer looks
    // after each batch of added or removed nodes and collects the words it finds, so it must be
    // watching before the navigation back.
    const watch = new MutationObserver(() => textsOf('section-empty').forEach((words) => seen.add(words)));
    watch.observe(document.body, { subtree: true, childList: true });
    onTestFinished(() => watch.disconnect());
    await router.navigate(-1);
    await expect.element(output).toBeVisible();
    expect([...seen]).toEqual([]);
  });

  test("links to the Share Page of another person's task, which a Super Admin can export", async () => {
    const { openedOutside } = await openConversation(TASK, {
      // The conversation now belongs to someone other than the person who has the app open, so the
      // panel offers a link in place of the goals.
      prepare: (site) => site.tables.ai_conversations.patch(TASK, { creator_id: 'chen' }),
    });
    await expect
      .element(part('task-panel-others').getByRole('link'))
      .toHaveAttribute('href', expect.stringContaining(`/ai-conversation/${TASK}`));
    await expect.element(part('task-panel-goals')).not.toBeInTheDocument();

    await part('conversation-export').click();
    await expect
      .poll(() => openedOutside)
      .toEqual([expect.stringContaining(`/ai-conversation-export/${TASK}`)]);
  });

  test('offers no export to other people', async () => {
    await openConversation(TASK, {
      as: 'chen',
      // The task is made chen's own. Otherwise chen would get the panel for another person's task,
      // and the missing 匯出對話資訊 would prove nothing about the right to export.
      prepare: (site) => site.tables.ai_conversations.patch(TASK, { creator_id: 'chen' }),
    });
    await expect.poll(titles).toEqual(['目標', '進度', '產出', '背景資料', '前文摘要', '點數消耗']);
  });
});

describe('點數消耗 and 排程工作', () => {
  test('counts everything as AI usage if an older site does not separate it, and keeps the numbers if a later read fails', async () => {
    const path = `/api/message/ai/conversations/${SEEDED_AI.budget}/point-usage`;
    // Neither the lines nor the body say which charges are AI usage, as with an older site. The
    // whole 1200 therefore goes to the first group, shown as 1.2 點, and the second group shows 0
    // 點.
    const lines = [
      { id: 1, point_charge: null, status: 'open', status_label: '進行中', kind_label: '對話回覆' },
      { id: 2, point_charge: 0, status: 'settled', kind_label: '標題' },
    ];
    const body = { data: { point_charge: 1200, rounds: 5, open_rounds: 1, lines } };
    const { site, expectError } = await openConversation(SEEDED_AI.budget, {
      // The answer is given once, so that it serves the first read and leaves the path free for
      // the failure set up later.
      prepare: (each) => each.disturb({ path, answer: { body }, times: 1 }),
    });
    await expect.poll(() => textsOf('point-usage-group-total')).toEqual(['1.2 點', '0 點']);
    // A charge of null is not known yet and shows a dash, while 0 is a real amount. Treating both
    // as falsy would mix them up.
    expect(textsOf('point-usage-points')).toEqual(['—', '0 點']);
    expect(textsOf('point-usage-status')).toEqual(['進行中']);
    // The body has 2 lines but counts 5 rounds, so the notice must make clear that the total
    // covers more than the list.
    expect(textsOf('point-usage-listed')).toEqual(['只列出最新的 2 筆，合計包含全部 5 筆。']);

    // The points are read again when the title changes. The panel only notices that if the list contained the old title
    // before.
    await expect.element(button(/植栽要花多少錢/)).toBeVisible();
    // The failure must be in place before the title changes, because that change starts the next
    // read.
    await site.disturb({ path, answer: { status: 500 } });
    await site.tables.ai_conversations.patch(SEEDED_AI.budget, { title: '新標題' });
    await expectError(/Error fetching/);
    // A failed read marks the section as stale but leaves the last total of 1.2 點 in place, rather
    // than emptying it or showing 0.
    await expect.element(part('point-usage-stale')).toBeVisible();
    await expect.element(part('point-usage-total')).toHaveTextContent('1.2 點');
  });

  test('a work is read once, again after a Scheduled Reply, and can be switched off', async () => {
    const { site } = await openConversation(SEEDED_AI.reminders);
    const reads = async () => (await site.askedFor(scheduledWorkEndpoints.ofConversation)).length;
    // The date depends on the day the test runs, so only the format and the half hour are fixed.
    await expect.element(part('scheduled-work-next')).toHaveTextContent(/^下一次：\d{4}-\d\d-\d\d \d\d:30$/);
    await expect.element(page.getByText('排好了。', { exact: false })).toBeInTheDocument();
    // Counted once both the next run and the message are on the page, so that a needless second
    // read during opening has had time to show up.
    expect(await reads()).toBe(1);

    // A new nextRunAt in the synced row is what tells the page to read the work again. The switch
    // below leads to a third read.
    await site.tables.scheduledWork.patch(SEEDED_AI.scheduledWork, { nextRunAt: new Date().toISOString() });
    await expect.poll(reads).toBe(2);

    await part('scheduled-work-switch').click();
    await expect.element(part('scheduled-work-next')).toHaveTextContent('未啟用');
    await expect.poll(reads).toBe(3);

    setOnline(false);
    await expect.element(part('scheduled-work-switch')).toBeDisabled();
    // This conversation is opened for the first time while offline, so nothing has been read that
    // its two sections could show. They must ask for a connection instead of claiming to be empty.
    await button(/植栽要花多少錢/).click();
    await expect.poll(() => textsOf('section-needs-connection')).toHaveLength(2);
  });
});

describe('環境', () => {
  function openInFolder(folder: object, options: Partial<OpenAppOptions> = {}) {
    // The computer reports itself as of now, which is what makes it count as 在線. A fixed date
    // would make it look offline.
    const reported_at = new Date().toISOString();
    // The fields in `folder` override the defaults of the row, while `options` replaces whole keys
    // such as `data` or `prepare`. The saved order moves the environment sections to the top of
    // the panel.
    return openConversation(TASK, {
      memory: { 'ai:ulin:sidePanelOrder': '["work-folder","browser-computer","goals"]' },
      data: {
        computers: [{ id: 'desk', user_id: 'lin', name: '工作室的電腦', platform: 'windows', reported_at }],
        work_folders: [
          {
            id: 'folder',
            user_id: 'lin',
            kind: 'local',
            computer_id: 'desk',
            name: '中庭',
            path: 'C:\\Users\\lin\\Documents\\專案\\中庭改造\\報價',
            ...folder,
          },
        ],
      },
      // The rows alone show nothing: the conversation has to point to both the folder and the
      // computer.
      prepare: (site) =>
        site.tables.ai_conversations.patch(TASK, { work_folder_id: 'folder', browser_computer_id: 'desk' }),
      ...options,
    });
  }
  const commands = part('work-folder-allow-commands');

  test('a switch keeps its state until the sync arrives, and never hides a permission that is turned on again', async () => {
    const { site } = await openInFolder({ allow_commands: 1 });
    await expect.element(part('work-folder-online')).toHaveTextContent('在線');
    await expect.element(part('browser-computer-name')).toHaveTextContent('瀏覽器：工作室的電腦');

    // With the sync held, the page gets the response to the switch but not the changed row. This
    // is the gap in which the switch could jump back.
    await site.sync.hold();
    const held = await site.hold(environmentAllowancesEndpoint);
    await commands.click();
    // Waits until the request has reached the site, so that the other switch is checked while the
    // change is certainly under way.
    await held.arrived();
    await expect.element(part('work-folder-allow-writes')).toBeDisabled();
    await held.release();
    await expect.element(commands).toHaveAttribute('aria-pressed', 'false');

    // The new name serves as a marker. Once it is on the page, the sync has caught up, and the
    // next patch is certainly seen as a later change.
    await site.tables.work_folders.patch('folder', { name: '已同步' });
    await site.sync.release();
    await expect.element(part('work-folder-name')).toHaveTextContent('已同步');
    // The page must have let go of its remembered "off" by now. Holding on to it would hide that
    // commands are allowed again.
    await site.tables.work_folders.patch('folder', { allow_commands: 1 });
    await expect.element(commands).toHaveAttribute('aria-pressed', 'true');

    // A refused change shows the site's message and leaves the switch on, because the permission
    // still holds.
    await site.disturb({
      path: '/ai-agent/api/work-folders/folder',
      answer: { status: 422, body: { message: '現在不能改' } },
    });
    await commands.click();
    await expect.element(page.getByText('現在不能改').first()).toBeVisible();
    await expect.element(commands).toHaveAttribute('aria-pressed', 'true');
  });

  test('a permission that another device turned on again before the sync is shown as on', async () => {
    const { site } = await openInFolder({ allow_commands: 1, updated_at: '2026-01-01T00:00:00Z' });
    await expect.element(commands).toHaveAttribute('aria-pressed', 'true');
    await site.sync.hold();
    await commands.click();
    await expect.element(commands).toHaveAttribute('aria-pressed', 'false');
    // After this patch allow_commands is 1, just as before the click. The value alone cannot tell
    // the page that the site has moved on, yet the switch must not stay off.
    await site.tables.work_folders.patch('folder', { allow_commands: 1 });
    await site.sync.release();
    await expect.element(commands).toHaveAttribute('aria-pressed', 'true');
  });

  test('a permission can be turned off while the site does not respond to that of another Environment', async () => {
    const { site } = await openInFolder({ allow_commands: 1 });
    const held = await site.hold(environmentAllowancesEndpoint);
    await commands.click();
    await held.arrived();
    const other = { id: 'other', user_id: 'lin', kind: 'cloud', name: '網站', path: '/', allow_commands: 1 };
    await site.tables.work_folders.put(other);
    // The conversation moves to another Environment while the request for the first is unanswered.
    // A change under way must block the switches of its own Environment only.
    await site.tables.ai_conversations.patch(TASK, { work_folder_id: 'other' });
    await expect.element(part('work-folder-name')).toHaveTextContent('網站');
    await expect.element(commands).toBeEnabled();
    // Lets the request finish, so that it is not left hanging at the end of the test.
    await held.release();
  });

  test('a recording on this computer shows its duration, and can be stopped offline too', async () => {
    let recording: RunningRecording | null = {
      label: '整個螢幕',
      startedAt: '2020-01-01T00:00:00Z',
      mostSeconds: 600,
    };
    const actions = {
      // Reads the variable at each call, so once stopRecording has set it to null, the page finds
      // no recording.
      runningRecording: async () => recording,
      stopRecording: vi.fn(async () => (recording = null)),
    };
    await openInFolder(
      { allow_writes: 1 },
      {
        platform: {
          thisComputer: { id: async () => 'desk', subscribe: () => () => {} },
          localFolderActions: actions as Partial<LocalFolderActions> as LocalFolderActions,
        },
      },
    );
    await expect.element(part('work-folder-recording-time')).toHaveTextContent('10:00 / 10:00');

    // Changing a permission needs the site, so that switch is disabled. Stopping acts on this
    // computer and must go on working.
    setOnline(false);
    await expect.element(commands).toBeDisabled();
    await part('work-folder-recording-stop').click();
    await expect.element(part('work-folder-recording')).not.toBeInTheDocument();
    expect(actions.stopRecording).toHaveBeenCalledWith(TASK);
  });

  test('work on this computer can be stopped offline too, and the site is told as soon as it can be reached', async () => {
    const stopWork = vi.fn(async () => {});
    const { site } = await openInFolder(
      { path: '/code' },
      { platform: { thisComputer: { id: async () => 'desk', subscribe: () => () => {}, stopWork } } },
    );
    const { id } = (await site.tables.ai_task_subtasks.find({ state: 'failed' }))!;
    await site.tables.ai_task_subtasks.patch(id, { state: 'running' });
    const stop = page.getByRole('button', { name: '停止工作' });
    await expect.element(stop).toBeEnabled();
    // The folder must be on the page before the connection goes, because stopping passes its path
    // to the computer.
    await expect.element(part('work-folder-name')).toHaveTextContent('中庭');

    setOnline(false);
    await expect.element(commands).toBeDisabled();
    await stop.click();
    await expect
      .poll(() => stopWork.mock.calls)
      .toEqual([[{ conversationId: TASK, folder: { path: '/code' } }]]);
    // Nobody presses the button again: the stop made offline must reach the site by itself once
    // the connection is back.
    setOnline(true);
    await expect.element(page.getByText('工作已停止')).toBeVisible();
  });

  test('the sandbox of a Cloud Environment is read again when a Subtask has prepared its run', async () => {
    // A Cloud Environment has no computer, so the switch for recordings must be missing.
    const { site } = await openInFolder({ kind: 'cloud', computer_id: null, path: '/workspace' });
    await expect.element(part('work-folder-cloud')).toBeVisible();
    await expect.element(part('work-folder-allow-recordings')).not.toBeInTheDocument();

    const { id } = (await site.tables.ai_task_subtasks.find({ state: 'failed' }))!;
    await site.tables.ai_task_subtasks.patch(id, {
      state: 'running',
      readying_since: new Date().toISOString(),
    });
    await expect.element(page.getByText('正在準備環境', { exact: false })).toBeVisible();

    const setup_run = {
      state: 'failed',
      label: '失敗',
      exit_code: 2,
      output: 'make: *** No rule to make target "install" in this folder.',
    };
    // The sandbox is stored before readying_since is cleared, because the clearing is what makes
    // the page read it again. The other way round, the page could read before the failed run is
    // there.
    await site.tables.conversationSandboxes.put({
      id: TASK,
      state: 'too_large',
      words: '檔案太大',
      setup_run,
    });
    await site.tables.ai_task_subtasks.patch(id, { readying_since: null });
    // The words join the label and the exit code of the run: 失敗 and 2 become 失敗 · 結束代碼 2.
    await expect.element(part('setup-run-status')).toHaveTextContent('失敗 · 結束代碼 2');
    await expect.element(part('work-folder-cloud-state')).toHaveTextContent('檔案太大');
    await expectAccessible(panel);
  });
});
