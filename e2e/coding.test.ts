import { execFile } from 'node:child_process';
import { realpathSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { expect, onTestFinished, test, vi } from 'vitest';
import { SEEDED_GITHUB } from '../practice-site/src/features/github/seed';
import { startPracticeSite } from '../practice-site/src/practice-site';
import { temporaryFolder, writeFiles } from '../src/main/work-folder/testing/temporary-folder';
import { runProgram } from './program/running-program';

const { login, repository } = SEEDED_GITHUB;
const ODD_NAME = '草稿 "一" \'二\'.md';

const git = async (folder: string, ...args: string[]) =>
  (await promisify(execFile)('git', ['-C', folder, ...args])).stdout;

/**
 * The person's own git settings. They are what a Push signs in with: the token of the clone cannot write. Git
 * ignores a repository above the temporary folder.
 */
function setOwnGitSettings(): void {
  const gitconfig = `[user]\nname = 林怡君\nemail = lin@example.com
[credential]\nhelper = "!f() { echo username=${login}; echo password=${login}; }; f"\n`;
  vi.stubEnv('GIT_CONFIG_GLOBAL', join(temporaryFolder({ gitconfig }), 'gitconfig'));
  vi.stubEnv('GIT_CONFIG_NOSYSTEM', '1');
  vi.stubEnv('GIT_CEILING_DIRECTORIES', realpathSync(tmpdir()));
  onTestFinished(() => void vi.unstubAllEnvs());
}

test('a cloned repository is changed, committed and pushed, and a merge conflict and an empty repository are shown', async () => {
  setOwnGitSettings();
  const site = await startPracticeSite({ seeds: ['gitHub'] });
  onTestFinished(() => site.close());
  const gitHubBase = await site.services.gitHub.address();
  const program = await runProgram({ siteAddress: site.address, gitHubBase });
  onTestFinished(() => program.remove());
  await program.signIn('lin');

  const page = program.firstPage;
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
  const see = (testId: string, hasText: string) => page.getByTestId(testId).filter({ hasText }).waitFor();
  const refresh = (part = 'folder-changes') => page.getByTestId(part).getByLabel('重新整理').click();
  const message = page.getByRole('textbox', { name: 'Commit 訊息' });
  async function open(row: 'folder-change' | 'folder-entry', hasText: string, words: string) {
    await page.getByTestId(row).filter({ hasText }).click();
    await see(row === 'folder-change' ? 'file-diff' : 'file-view', words);
    await page.keyboard.press('Escape');
  }

  await page.getByRole('link', { name: '程式開發' }).click();
  await page.getByTestId('coding-create-environment').first().click();
  await page.getByTestId('environment-create-name').fill('書店');
  await page.getByTestId('environment-create-github-account').click();
  await page.getByRole('option', { name: login }).click();
  await page.getByTestId('environment-create-repository').click();
  await page.getByTestId('environment-create-submit').click();
  await see('coding-draft', '書店');

  await page.getByRole('textbox', { name: '輸入訊息' }).fill('把 README.md 裡的「TODO」改成「完成」');
  await press('送出');
  await press('同意');
  await open('folder-change', 'README.md', '+- 完成：補上讀書會的報名方式');

  const { path } = site.tables.work_folders.find({ name: '書店' })!;
  writeFiles(path!, {
    [ODD_NAME]: '還沒寫完\n',
    'icon.png': Uint8Array.of(137, 0, 0, 1),
    'huge.txt': `${'x'.repeat(99)}\n`.repeat(12_000),
  });
  await refresh();
  await refresh('folder-files');
  await open('folder-change', ODD_NAME, '+還沒寫完');
  await open('folder-change', 'icon.png', '這是二進位檔案');
  await open('folder-change', 'huge.txt', '差異太長');
  await open('folder-entry', 'huge.txt', '這個檔案有 1.2 MB，超過 1 MB，不顯示內容。');

  await press('分支：main');
  await page.getByRole('menuitem', { name: '建立分支…' }).click();
  await page.getByTestId('make-branch-input').fill('讀書會');
  await press('確定');
  await see('branch-name', '讀書會');
  await message.fill('補上報名方式');
  await page.getByRole('button', { name: 'Commit', exact: true }).dblclick();
  await see('folder-changes', '沒有還沒 commit 的變更。');
  await press('Push');
  await page.getByText('已 push 到 origin/讀書會', { exact: true }).waitFor();

  const server = await site.services.gitHub.folderOf(repository);
  expect(await git(server, 'log', '--format=%s', '讀書會')).toBe('補上報名方式\n書店的網站\n');
  expect(await git(server, 'show', '讀書會:README.md')).toContain('完成：補上');
  await press('建立 PR');
  await expect
    .poll(() => program.controls.told.openedOutside.at(-1))
    .toContain(`${gitHubBase}/${repository}/compare/${encodeURIComponent('讀書會')}`);

  // In the middle of a merge, the conflict is listed and has a diff.
  await git(path!, 'switch', 'main');
  writeFiles(path!, { 'README.md': '# 另一個說明\n' });
  await git(path!, 'commit', '-am', '另一個說明');
  await expect(git(path!, 'merge', '讀書會')).rejects.toThrow('git -C');
  await refresh();
  await see('folder-change', '衝突README.md');
  await open('folder-change', 'README.md', '<<<<<<<');

  rmSync(join(path!, '.git'), { recursive: true });
  await refresh();
  await see('folder-changes', '這個環境不是 git repository。');

  // The first commit can be made in a repository that has none.
  await git(path!, 'init', '--initial-branch=first');
  await refresh();
  await open('folder-change', 'package.json', '+  "name": "shop",');
  await message.fill('第一個');
  await press('Commit');
  await see('branch-name', 'first');
  await see('folder-changes', '沒有還沒 commit 的變更。');

  rmSync(path!, { recursive: true });
  for (const part of ['folder-changes', 'folder-files']) {
    await refresh(part);
    await see(part, '這台電腦上找不到這個環境的資料夾。');
  }
});
