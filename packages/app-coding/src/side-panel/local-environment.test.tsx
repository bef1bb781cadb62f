/*
 * Runs the whole coding app in a browser against a test site and spied folder actions, to check
 * the panel for changes, branches, background commands and files. Each test starts with
 * openFolder, which opens a conversation and waits until its changes can be committed. From there
 * a test changes what a spy will answer, and then triggers a new read by a press, a change of site
 * data or a return to the window. The answer must be set before the trigger, or the read would
 * still get the old one.
 */
import { environmentWorkingEndpoint } from '@velmora/core/coding/sandbox-endpoints';
import type { FolderChange, FolderEntry } from '@velmora/core/platform/local-folder-actions';
import type { LocalFolderAnswer } from '@velmora/core/platform/local-folder-answer';
import { aiConversationIdOf } from '@velmora/test-kit/ai-agent/ai-rows';
import {
  codingSiteRows,
  environmentRow,
  openCoding,
  spyLocalFolderActions,
} from '@velmora/test-kit/coding/open-coding';
import { comeBackToWindow } from '@velmora/test-kit/come-back-to-window';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { handCalls } from '@velmora/test-kit/hand-calls';
import { setOnline } from '@velmora/test-kit/set-online';
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import CodingApp from '../coding-app';

/**
 * The folder of environment 1, as the actions must receive it: the path together with the WSL
 * distribution.
 */
const FOLDER = { path: '/projects/網站', wslDistribution: 'Linux' };
const ok = <Value,>(value: Value) => ({ ok: true as const, value });
/**
 * With no paths the list is empty, which stands for a folder that has nothing to commit.
 */
const changed = (...paths: string[]) => ok(paths.map((path): FolderChange => ({ path, state: 'changed' })));

/**
 * A test that needs other answers already at the first read prepares the spies and passes them in.
 * The numbers given to codingSiteRows are environments, so the first two conversations share one
 * folder and the third has another.
 */
async function openFolder(actions = spyLocalFolderActions()) {
  const opened = await openCoding({
    app: CodingApp,
    data: {
      ...codingSiteRows({ 修首頁: 1, 修頁尾: 1, 整理筆記: 2 }),
      work_folders: [environmentRow(1, '網站', { wsl_distribution: 'Linux' }), environmentRow(2, '筆記')],
    },
    platform: { localFolderActions: actions },
  });
  await opened.pick('修首頁');
  // An enabled Commit shows that the first read of the changes has arrived, so later answers
  // cannot be mixed up with it.
  await expect.element(opened.button('Commit')).toBeEnabled();

  return {
    ...opened,
    actions,
    // Changes and files each have a button with this name, so the search is limited to one part.
    refresh: (part = opened.changes) => part.getByRole('button', { name: '重新整理' }).click(),
    startSubtask: (conversation: number) =>
      opened.site.tables.ai_task_subtasks.add({
        conversation_id: aiConversationIdOf(conversation),
        title: '改檔案',
        state: 'running',
        position: 1,
      }),
  };
}

test('a refused Commit shows the new changes, two presses at once create one commit, and only that clears the message', async () => {
  const { screen, site, actions, button, message, changes } = await openFolder();
  // Only the first commit is refused. The changes that are read afterwards hold one more file than
  // the list the person had seen.
  actions.commitAll.mockResolvedValueOnce({ ok: false, reason: 'changes_differ' });
  actions.changes.mockResolvedValue(changed('README.md', '.env.local'));
  await message.fill('改標題');
  await button('Commit').click();
  await expect.element(screen.getByText('請看過新的清單，再按一次。')).toBeVisible();
  await expect.element(changes).toHaveTextContent('.env.local');
  await expect.element(message).toHaveValue('改標題');

  // Holding this request keeps the second commit unfinished, so that the locked state can be
  // looked at.
  const held = await site.hold(environmentWorkingEndpoint);
  const commit = (await button('Commit').findElement()) as HTMLButtonElement;
  // Two direct clicks on the element, with no await between them. Awaited clicks would give the
  // page time to disable the button after the first.
  commit.click();
  commit.click();
  await held.arrived();
  for (const control of [message, button('Push'), button('建立 PR'), button('分支：main')])
    await expect.element(control).toBeDisabled();
  // Closing the panel removes its controls, so the lock must be kept somewhere that outlives them.
  await button('關閉對話資訊').click();
  await button('打開對話資訊').click();
  for (const control of [message, button('Commit')]) await expect.element(control).toBeDisabled();

  // Set before the release, because the changes are read again as soon as the commit is done.
  actions.changes.mockResolvedValue(changed());
  await held.release();
  await expect.element(screen.getByText('已 commit：abc1234')).toBeVisible();
  await expect.element(changes).toHaveTextContent('沒有還沒 commit 的變更。');
  await expect.element(message).toHaveValue('');
  await expect.element(button('Commit')).toBeDisabled();
  // Three presses lead to two requests: one for the refused press, and one for the double press.
  await expect.poll(() => site.askedFor(environmentWorkingEndpoint)).toHaveLength(2);
  // A commit hands over the paths that were on screen when it was pressed, so the second call also
  // has the file that the refusal brought up.
  expect(actions.commitAll.mock.calls).toEqual([
    [FOLDER, '改標題', ['README.md']],
    [FOLDER, '改標題', ['README.md', '.env.local']],
  ]);
});

test('nothing can be committed while a Subtask works in the folder, and at its end the changes and the branch are read again', async () => {
  const { screen, site, actions, button, changes, refresh, startSubtask } = await openFolder();
  // Conversation 2 is not open but works in the same folder. Its Subtask leaves the button
  // enabled, and the press is answered with a refusal before commitAll is reached.
  await startSubtask(2);
  await button('Commit').click();
  await expect.element(screen.getByText('這個環境有子任務正在進行，請等它結束再做。')).toBeVisible();
  expect(actions.commitAll).not.toHaveBeenCalled();
  await expect.element(button('Commit')).toBeEnabled();

  // A Subtask of the open conversation disables the controls beforehand, without a press.
  const ownSubtask = await startSubtask(1);
  for (const name of ['Commit', 'Push', '分支：main']) await expect.element(button(name)).toBeDisabled();
  await button('建立 PR').click();
  await expect.element(screen.getByText('這個分支還沒 push，請先 Push。')).toBeVisible();

  const isOn = (current: string) =>
    actions.branches.mockResolvedValue(ok({ current, detachedAt: null, branches: ['main', current] }));
  // Both answers are changed before the Subtask ends, so that seeing them proves a new read and
  // not a late first one.
  actions.changes.mockResolvedValue(changed('index.html'));
  isOn('agents');
  await site.tables.ai_task_subtasks.patch(ownSubtask.id, { state: 'done' });
  await expect.element(changes).toHaveTextContent('index.html');
  await expect.element(screen.getByTestId('branch-name')).toHaveTextContent('agents');
  // The button in the part for changes must read the branch again as well.
  isOn('other');
  await refresh();
  await expect.element(screen.getByTestId('branch-name')).toHaveTextContent('other');
});

test('only the newest read counts, and the Commit message is kept for its folder, also after a failed read', async () => {
  const { actions, button, message, changes, refresh, pick, messageList } = await openFolder();
  await message.fill('改標題');
  // These reads stay open until the test settles them, which lets it choose the order of the
  // answers.
  const reads = handCalls<unknown[], LocalFolderAnswer<FolderChange[]>>();
  actions.changes.mockImplementationOnce(reads).mockImplementationOnce(reads);
  await refresh();
  await refresh();
  await expect.element(changes).toHaveTextContent('README.md');
  // The newer read fails first and the older one succeeds after it. The late success must not
  // replace the failure on screen.
  await reads.at(1).fail();
  await reads.at(0).answer(changed('舊的'));
  await expect.element(changes).toHaveTextContent('git 沒有完成。');
  await expect.element(message).toHaveValue('改標題');

  await refresh();
  await expect.element(message).toHaveValue('改標題');
  await pick('修頁尾');
  // Both conversations show the same Commit message, so the switch has to be confirmed by the
  // message list first.
  await expect.element(messageList).toHaveTextContent('修頁尾的問題');
  await expect.element(message).toHaveValue('改標題');
  // One read at opening, two held ones and one after the failure make four. Picking another
  // conversation of the same folder adds none.
  expect(actions.changes).toHaveBeenCalledTimes(4);
  await pick('整理筆記');
  await expect.element(message).toHaveValue('');
  // The message must survive while its field is not rendered and another folder was the last one
  // shown.
  await button('關閉對話資訊').click();
  await expect.element(message).not.toBeInTheDocument();
  await pick('修首頁');
  await button('打開對話資訊').click();
  await expect.element(message).toHaveValue('改標題');
});

// The same path occurs twice in one list, so a path alone is not a unique React key. With
// duplicate keys React may keep an old row when the list changes.
test('a file that git lists as deleted and as new leaves no row behind once it is committed', async () => {
  const { actions, changes, refresh } = await openFolder();
  actions.changes.mockResolvedValue(
    ok([
      { path: 'config.json', state: 'deleted' },
      { path: 'README.md', state: 'changed' },
      { path: 'config.json', state: 'added' },
    ]),
  );
  await refresh();
  await expect.element(changes.getByText('config.json').last()).toBeVisible();
  actions.changes.mockResolvedValue(changed('README.md', 'index.html'));
  await refresh();
  await expect.element(changes).toHaveTextContent('index.html');
  await expect.element(changes).not.toHaveTextContent('config.json');
});

test('branches can be switched and created, and offline nothing can be done', async () => {
  const { screen, actions, button, changes } = await openFolder();
  const choose = async (name: string) => {
    await button(/^分支：/).click();
    await screen.getByRole('menu').getByText(name, { exact: true }).click();
  };
  // The folder is already on main, so this choice must not reach switchBranch. The check of its
  // calls below expects the draft alone.
  await choose('main');
  const long = 'feature/customer-orders-export-to-spreadsheet-part-2';
  // With no current branch the commit is shown instead. The name on screen therefore comes from
  // the read after the switch, not from the chosen entry.
  actions.branches.mockResolvedValue(
    ok({ current: null, detachedAt: '0ff1ce0', branches: ['draft', long, 'main'] }),
  );
  await choose('draft');
  await expect.element(screen.getByTestId('branch-name')).toHaveTextContent('0ff1ce0');
  expect(actions.switchBranch.mock.calls).toEqual([[FOLDER, 'draft']]);

  await button(/^分支：/).click();
  const name = await screen.getByRole('menu').getByText(long, { exact: true }).findElement();
  // Equal widths mean that the long name is shown whole and not cut off.
  expect(name.scrollWidth).toBe(name.clientWidth);
  // Going offline closes the open menu and locks Commit, but the changes that were already read
  // stay visible.
  setOnline(false);
  await expect.element(screen.getByRole('menu')).not.toBeInTheDocument();
  await expect.element(button('Commit')).toBeDisabled();
  await expect.element(changes).toHaveTextContent('README.md');
  setOnline(true);

  await choose('建立分支…');
  // The spaces around the name must be gone in the call to makeBranch, while the field keeps the
  // text as typed.
  await screen.getByTestId('make-branch-input').fill(' 新的 ');
  // The field stays open with its text while offline, and only confirming is blocked.
  setOnline(false);
  await expect.element(button('確定')).toBeDisabled();
  setOnline(true);
  await expect.element(button('確定')).toBeEnabled();
  actions.makeBranch.mockResolvedValueOnce({ ok: false, reason: 'bad_branch_name' });
  await userEvent.keyboard('{Enter}');
  await expect.element(screen.getByText('這不是可以用的分支名稱。')).toBeVisible();
  await expect.element(screen.getByTestId('make-branch-input')).toHaveFocus();
  // The field still holds the name with its trailing space, and Backspace removes just that space.
  // Adding two characters then gives 新的分支. Had the field been trimmed, Backspace would have taken
  // 的.
  await userEvent.keyboard('{Backspace}分支{Enter}');
  await expect.element(screen.getByTestId('make-branch-input')).not.toBeInTheDocument();
  expect(actions.makeBranch.mock.calls).toEqual([
    [FOLDER, '新的'],
    [FOLDER, '新的分支'],
  ]);
  await expect.element(button('Commit')).toBeEnabled();

  // Meanwhile another window has switched the branch, and committed the remaining changes.
  actions.branches.mockResolvedValue(ok({ current: 'other', detachedAt: null, branches: ['main', 'other'] }));
  actions.changes.mockResolvedValue(changed());
  // Nothing is pressed here: the return to the window alone must read both the branch and the
  // changes.
  comeBackToWindow();
  await expect.element(screen.getByTestId('branch-name')).toHaveTextContent('other');
  await expect.element(button('Commit')).toBeDisabled();
});

test('a background command is not called stopped if the request to stop it has failed', async () => {
  const actions = spyLocalFolderActions();
  const server = { id: 'a', command: 'npm run dev', folder: '.', startedAt: '', lastLines: [] };
  actions.listBackgroundCommands.mockResolvedValue(ok([server]));
  // A rejected promise is not a refusal with a reason: no answer came, so the command may or may
  // not have stopped, and the message must leave that open.
  actions.stopBackgroundCommand.mockRejectedValue(new Error('The main process did not answer.'));
  const { screen, button } = await openFolder(actions);
  await screen.getByTestId('commands').getByRole('button', { name: '停止', exact: true }).click();
  await button('停止背景指令').click();
  await expect.element(screen.getByText('沒有收到回應，可能已經完成。').first()).toBeVisible();
});

test('the tree reads only opened folders, and a file says why it cannot be shown', async () => {
  const actions = spyLocalFolderActions();
  // The name is the last part of the path, so src/empty is shown as empty.
  const entry = (path: string, kind: FolderEntry['kind']) => ({ path, kind, name: path.split('/').at(-1)! });
  const levels: Record<string, FolderEntry[]> = {
    '': [entry('src', 'folder'), entry('說明.md', 'file')],
    src: [entry('src/empty', 'folder')],
  };
  // Paths without an entry in the table count as empty folders, and src alone reports that entries
  // were left out.
  actions.listLevel.mockImplementation(async (_, path) =>
    ok({ entries: levels[path] ?? [], more: path === 'src' }),
  );
  const { screen, files, refresh, button } = await openFolder(actions);
  await button('src').click();
  // The text follows the order of the rows, so the level of src and its note must stand between
  // src and its next sibling.
  await expect.element(files).toHaveTextContent('srcempty還有更多檔案沒有列出。說明.md');

  // Forgets the earlier calls but keeps the implementation, so the check below sees only the reads
  // of this refresh.
  actions.listLevel.mockClear();
  await refresh(files);
  // Sorted, because the order of the reads does not matter. The folder src/empty is on screen but
  // folded, so it must be absent.
  expect(actions.listLevel.mock.calls.map(([, path]) => path).sort()).toEqual(['', 'src']);
  await button('empty').click();
  await expect.element(files).toHaveTextContent('這個資料夾是空的。');

  // In the first case the line breaks are CRLF: no carriage return is shown, the empty second line
  // appears as one space, and the final break adds no fourth line. Sizes count in thousands, so
  // 2500 bytes are 2.5 KB.
  for (const [answer, words] of [
    [
      ok({ binary: false, text: '# 標題\r\n\r\n內文\r\n', encoding: 'utf-8', size: 20 } as const),
      /^1# 標題2 3內文$/,
    ],
    // A hidden character that reverses text must be marked, because the person reads a file to decide what the agent
    // may run.
    [
      ok({ binary: false, text: 'rm 合約 # \u202E檔明說\n', encoding: 'utf-8', size: 20 } as const),
      '1rm 合約 # [U+202E]檔明說',
    ],
    [ok({ binary: true, size: 2500 } as const), '這是二進位檔案（2.5 KB），不顯示內容。'],
    [{ ok: false, reason: 'too_large', size: 3e6, most: 1e6 }, '這個檔案有 3 MB，超過 1 MB，不顯示內容。'],
  ] as const) {
    actions.readForViewing.mockResolvedValue(answer);
    await button('說明.md').click();
    await expect.element(screen.getByTestId('file-view')).toHaveTextContent(words);
    await userEvent.keyboard('{Escape}');
  }
});

test('a long list and a long diff are rendered while they are scrolled, and are complete, with marks for hidden characters', async () => {
  const actions = spyLocalFolderActions();
  // RowsOnScroll adds 100 rows at a time, so 250 files need two more batches after the first,
  // going from 100 to 200 to all of them.
  actions.changes.mockResolvedValue(changed(...Array.from({ length: 250 }, (_, index) => `檔案${index}`)));
  // With its plus sign this line has 1561 characters, more than the 500 of one piece in LineText.
  // An emoji takes two UTF-16 units, so a cut that counted units could split it.
  const wide = `+${'收到書之後七天內可以退換，請保持書況完整並附上發票😀'.repeat(60)}`;
  const lines = [
    '--- a/檔案',
    '+++ b/檔案',
    '@@ -1,2 +1,3000 @@',
    ' # 常見問題',
    '-舊的一行',
    '+只讀取\u202E合約',
    wide,
    ...Array.from({ length: 3000 }, (_, index) => `+第 ${index} 行`),
  ];
  actions.diffOf.mockResolvedValue(ok({ path: '', text: `${lines.join('\n')}\n`, binary: false, cut: true }));
  const { screen, changes } = await openFolder(actions);

  const rows = () => changes.getByTestId('folder-change').elements();
  expect(rows().length).toBeLessThan(250);
  // Each poll scrolls the last rendered row into view, which asks for the next batch, and then
  // counts again.
  await expect.poll(() => (rows().at(-1)!.scrollIntoView({ block: 'nearest' }), rows().length)).toBe(250);
  await changes.getByText('檔案249').click();

  const diff = screen.getByRole('group', { name: '差異' });
  await expect.element(screen.getByText('差異太長，只顯示前面的部分。')).toBeVisible();
  await expectAccessible();
  const box = await diff.findElement();
  await expect.poll(() => box.scrollWidth).toBeGreaterThan(box.clientWidth * 5);
  // This line is far outside the view, but must already be in the document for searching and
  // copying.
  await expect.element(diff).toHaveTextContent('+第 2999 行');
  getSelection()!.selectAllChildren(box);
  // The copied text must equal the diff line by line, with no break inside the wide line. Only the
  // line at index 5 differs, because its hidden character is marked.
  expect(getSelection()!.toString().trimEnd().split('\n')).toEqual(lines.with(5, '+只讀取[U+202E]合約'));
  getSelection()!.removeAllRanges();

  box.scrollTop = box.scrollHeight;
  // An exact match needs an element that holds this line alone, so it also proves that the last
  // block became rows after the scroll.
  await expect.element(diff.getByText('+第 2999 行', { exact: true })).toBeInViewport();
});
