import { expect, onTestFinished, test } from 'vitest';
import { startPracticeSite } from '../practice-site/src/practice-site';
import { runProgram } from './program/running-program';

interface Place {
  /** The buttons and links to press, in order, to get to the box from any screen. */
  way: (string | RegExp)[];
  box: string;
  /** The actions that would discard the words if the person agreed. */
  exits: ('back' | 'Escape' | 'close')[];
}

const SETTINGS = [/使用者選單/, '設定'];
const PLACES: Place[] = [
  // The page keeps these words, so only closing the window would discard them.
  { way: ['媒體編輯'], box: '提示詞', exits: ['close'] },
  { way: ['對話', /中庭改造/, /陳柏翰/], box: '輸入訊息', exits: ['close'] },
  { way: [...SETTINGS, '記憶'], box: '新增記憶', exits: ['back', 'close'] },
  { way: [...SETTINGS, '變數', '＋ 新增變數'], box: '值', exits: ['Escape', 'back', 'close'] },
  { way: ['看板', '新增看板', /建立新的資料表/], box: '資料表名稱', exits: ['Escape', 'back', 'close'] },
];

test('no way of leaving a screen discards typed words before the person has agreed', async () => {
  const site = await startPracticeSite({ seeds: 'all' });
  const program = await runProgram({ siteAddress: site.address });
  onTestFinished(async () => {
    await program.remove();
    await site.close();
  });
  await program.signIn('lin');
  const page = program.firstPage;
  const { boxes } = program.controls;
  const press = (name: string | RegExp) =>
    page
      .getByRole('button', { name, exact: true })
      .or(page.getByRole('link', { name, exact: true }))
      .first()
      .click();
  const leaveBy = {
    back: () => page.evaluate(() => history.back()),
    Escape: () => page.keyboard.press('Escape'),
    close: async () => program.windows[0]!.close(),
  };

  for (const { way, box, exits } of PLACES) {
    for (const step of way) await press(step);
    const words = page.getByRole('textbox', { name: box }).first();
    await words.click();
    await page.keyboard.insertText('只寫過這一次');
    for (const exit of exits) {
      const asked = boxes.asked.length;
      boxes.answerNext('取消');
      await leaveBy[exit]();
      await expect.poll(() => boxes.asked.length, { message: `${box}: ${exit}` }).toBe(asked + 1);
      expect(await words.inputValue()).toBe('只寫過這一次');
    }
    await words.fill('');
    if (exits.includes('Escape')) await press('取消');
  }
});
