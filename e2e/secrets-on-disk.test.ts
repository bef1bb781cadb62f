import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { SEEDED_MCP_SERVERS } from '../practice-site/src/features/ai-agent/settings/mcp-servers/seeded-servers';
import { startPracticeSite } from '../practice-site/src/practice-site';
import { profileFolderOf } from '../src/main/desktop-shell/chromium/profile-folder';
import { runProgram } from './program/running-program';

test('a token in a response of the site is nowhere on the disk', async () => {
  const site = await startPracticeSite({ seeds: ['settings', 'mcp-servers'] });
  onTestFinished(() => site.close());
  const secret = 'Bearer only-for-the-page';
  site.tables.mcpServers.patch(SEEDED_MCP_SERVERS.materials, { headers: { Authorization: secret } });
  let program = await runProgram({ siteAddress: site.address });
  onTestFinished(() => program.remove());

  const { firstPage, userDataFolder } = program;
  await program.signIn('lin');
  for (const name of [/使用者選單/, '設定', 'MCP', /建材型錄/]) {
    await firstPage.getByRole('button', { name, exact: true }).click();
  }
  const value = firstPage.getByRole('textbox', { name: '值' }).first();
  await expect.poll(() => value.inputValue()).toBe(secret);

  let kept: string[] = ['not looked'];
  program = await program.startAgain({}, async () => {
    kept = (
      await Promise.all([userDataFolder, profileFolderOf(userDataFolder)].map((at) => filesWith(at, secret)))
    ).flat();
  });
  expect(kept).toEqual([]);
});

async function filesWith(folder: string, text: string): Promise<string[]> {
  const entries = await readdir(folder, { recursive: true, withFileTypes: true });
  const files = entries.filter((entry) => entry.isFile()).map((file) => join(file.parentPath, file.name));
  const holds = await Promise.all(files.map(async (file) => (await readFile(file)).includes(text)));
  return files.filter((_, index) => holds[index]);
}
