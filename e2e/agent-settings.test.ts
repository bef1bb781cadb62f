import { expect, onTestFinished, test } from 'vitest';
import { startPracticeSite } from '../practice-site/src/practice-site';
import { runProgram } from './program/running-program';

test('the chat offers an agent and its skill once they are made, shows a restored version of it, and drops it once it is deleted', async () => {
  const site = await startPracticeSite({ seeds: ['agents'] });
  onTestFinished(() => site.close());
  // Until the chat has read its agents again, the deleted agent is still selected, and the chat requests its skills.
  const program = await runProgram({ siteAddress: site.address, expects: /404.*palette-skills/ });
  onTestFinished(() => program.remove());
  await program.signIn('lin');

  const page = program.firstPage;
  const press = (name: string | RegExp) => page.getByRole('button', { name, exact: true }).click();
  const fill = (name: string, text: string) => page.getByRole('textbox', { name, exact: true }).fill(text);
  const picker = page.getByRole('group', { name: '選擇 AI Agent' });
  const offered = () => picker.textContent();

  async function openSettings(tab = 'AI Agent') {
    await press(/使用者選單/);
    await press('設定');
    await press(tab);
  }
  async function openPicker() {
    await page.getByRole('link', { name: 'AI Agent' }).click();
    await press('開啟 AI 對話');
    await picker.waitFor();
  }
  async function save() {
    await press('儲存');
    await page.getByTestId('agent-unsaved').waitFor({ state: 'detached' });
  }

  await picker.waitFor();
  await openSettings('技能');
  await page.getByTestId('create-skill').click();
  await press('下一步');
  await fill('代號', 'patrol');
  await fill('名稱', '巡檢');
  await fill('一句話說明', '巡一次工地。');
  await fill('技能內容', '先看安全設施。');
  await press('儲存');
  await page.getByTestId('skill-row').waitFor();

  await press('AI Agent');
  await page.getByTestId('create-agent').click();
  await fill('名稱', '工地助理');
  await press('建立');
  await fill('指示', '回答工地的問題。');
  await fill('範例提問 1', '示範一則完整的回覆');
  await press('允許對話');
  await page.getByRole('tab', { name: '技能' }).click();
  await page.getByRole('checkbox', { name: '巡檢' }).click();
  await save();
  await fill('名稱', '監工助理');
  await save();

  await openPicker();
  await press(/^監工助理/);
  const sendBox = page.getByTestId('send-box').getByRole('textbox');
  await sendBox.pressSequentially('/');
  await page.getByRole('option', { name: '巡檢' }).waitFor();
  await sendBox.clear();
  await press('示範一則完整的回覆');
  await press('送出');
  await page.getByTestId('message-list-scroll').getByRole('table').waitFor();

  await openSettings();
  await page.getByTestId('agent-row').click();
  await press('版本紀錄');
  await page.getByTestId('history-row').nth(1).click();
  await page.getByTestId('agent-history-content').getByText('工地助理').waitFor();
  await press('還原成這個版本');
  await page.getByTestId('agent-row').getByText('工地助理').waitFor();
  await page.keyboard.press('Escape');
  await openPicker();
  await expect.poll(offered).toContain('工地助理');

  await openSettings();
  await page.getByTestId('agent-row').click();
  await press('刪除 AI Agent');
  await press('刪除');
  await page.getByText('有 1 個對話曾經跟它說話').waitFor();
  await press('知道了');
  await openPicker();
  await expect.poll(offered).not.toContain('工地助理');
});
