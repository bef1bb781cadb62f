import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { type PracticeSite, startPracticeSite } from '../practice-site/src/practice-site';
import { type RunningProgram, runProgram } from './program/running-program';

let site: PracticeSite;
beforeAll(async () => void (site = await startPracticeSite()));
afterAll(() => site.close());

describe('the program', () => {
  let program: RunningProgram;
  beforeAll(async () => void (program = await runProgram({ siteAddress: site.address })));
  afterAll(() => program.remove());

  test('keeps its pages within their policy and their origin', async () => {
    const { firstPage, controls, complaints } = program;
    const ran = await firstPage.evaluate(() => {
      const script = document.createElement('script');
      script.textContent = 'document.title = "ran"';
      document.head.append(script);
      return document.title;
    });
    expect(ran).not.toBe('ran');
    expect(complaints.splice(0).join()).toContain('Content Security Policy');

    await firstPage.evaluate((address) => void (location.href = address), `${site.address}/docs`);
    await expect.poll(() => controls.told.openedOutside).toEqual([`${site.address}/docs`]);
    expect(new URL(firstPage.url()).pathname).toBe('/ai-agent');
  });

  test('receives the answer of the sign-in from the browser, and encrypts the tokens that the page stores', async () => {
    const { firstPage, controls, userDataFolder } = program;
    const answer = firstPage.evaluate(async (siteAddress) => {
      const returnAddress = await velmoraDesktop.signIn.openReturnAddress();
      const query = new URLSearchParams({ client_id: 'velmora-desktop', redirect_uri: returnAddress });
      return velmoraDesktop.signIn.open(`${siteAddress}/oauth/authorize?${query.toString()}`);
    }, site.address);
    await expect.poll(() => controls.told.openedOutside.at(-1)).toContain('/oauth/authorize');
    const returnAddress = new URL(controls.told.openedOutside.at(-1)!).searchParams.get('redirect_uri');
    expect(await (await fetch(`${returnAddress}?code=a%20b`)).text()).toContain('登入完成');
    expect(await answer).toEqual({ kind: 'returned', query: 'code=a%20b' });

    await firstPage.evaluate(() => velmoraDesktop.tokenVault.write('{"accessToken":"secret"}'));
    expect(readFileSync(join(userDataFolder, 'sign-in.bin'), 'latin1')).not.toContain('secret');
    expect(await firstPage.evaluate(() => velmoraDesktop.tokenVault.read())).toBe('{"accessToken":"secret"}');
    await firstPage.evaluate(() => velmoraDesktop.tokenVault.clear());
  });

  test('finds words in the page, and gives the focus back', async () => {
    const { firstPage, controls, windows } = program;
    await firstPage.evaluate(() => {
      const found = document.createElement('section');
      found.innerHTML = '<p>專案一</p><p>我的專案</p><button>專案</button>';
      document.body.append(found);
      addEventListener('keydown', ({ key }) => (document.body.dataset.heard = key));
    });
    await controls.press(windows[0]!, { key: 'f', control: true });
    // The bar may have been prepared earlier; it is in use once it has the focus.
    await expect.poll(() => firstPage.frames()[1]?.evaluate(() => document.hasFocus())).toBe(true);
    const bar = firstPage.frames()[1]!;
    const count = () => bar.locator('[data-test=find-bar-count]').textContent();
    await bar.locator('[data-test=find-bar-input]').fill('專案');
    await expect.poll(count).toBe('1/3');
    await bar.locator('[data-test=find-bar-input]').press('Enter');
    await expect.poll(count).toBe('2/3');
    await bar.locator('[data-test=find-bar-input]').press('Shift+Enter');
    await expect.poll(count).toBe('1/3');
    await bar.locator('[data-test=find-bar-input]').press('Escape');
    await expect
      .poll(async () => {
        await controls.press(windows[0]!, { key: 'j' });
        return firstPage.evaluate(() => document.body.dataset.heard);
      })
      .toBe('j');
  });

  test('opens the menu whose name is under the pointer, at any zoom', async () => {
    const { firstPage, controls } = program;
    const word = (name: string) => firstPage.getByRole('button', { name, exact: true });
    const shown = () => expect.poll(() => controls.menus.shown() ?? []);
    for (const zoom of ['放大', '放大', '實際大小']) {
      await word('檔案').click();
      await shown().toContain('新增視窗');
      await word('檢視').hover();
      await shown().toContain(zoom);
      await expect.poll(() => word('檢視').getAttribute('aria-expanded')).toBe('true');
      expect(await word('檔案').getAttribute('aria-expanded')).toBe('false');
      controls.menus.choose(zoom);
      await shown().toEqual([]);
    }
  });

  test('edits the box that has the focus from the Edit Menu', async () => {
    const { firstPage, controls } = program;
    await firstPage.evaluate(() => {
      document.body.insertAdjacentHTML('beforeend', '<input id="edited" value="一二三">');
    });
    const box = firstPage.locator('#edited');
    await box.focus();
    const selected = () =>
      box.evaluate(({ selectionStart, selectionEnd }: HTMLInputElement) => [selectionStart, selectionEnd]);

    for (const [label, value] of [
      ['全選', '一二三'],
      ['剪下', ''],
      ['復原', '一二三'],
      ['重做', ''],
      ['貼上', '一二三'],
      ['全選', '一二三'],
      ['刪除', ''],
    ] as const) {
      const openEditMenu = async () => {
        // A press right after the last menu has closed does not open a menu, because it counts as the press that closed
        // it.
        if (!controls.menus.shown())
          await firstPage.getByRole('button', { name: '編輯', exact: true }).click();
        return controls.menus.shown() ?? [];
      };
      await expect.poll(openEditMenu).toContain(label);
      controls.menus.choose(label);
      if (label === '全選') await expect.poll(selected).toEqual([0, 3]);
      await expect.poll(() => box.inputValue()).toBe(value);
    }
  });

  test('opens a second window, closes it, and quits without an error when the last one closes', async () => {
    const { firstPage, nextPage, windows, ended } = program;
    const opening = nextPage();
    await firstPage.evaluate(() => velmoraDesktop.programWindows.openAnother());
    const second = await opening;
    const isLastUsed = () => velmoraDesktop.programWindows.isLastUsed();
    expect([await firstPage.evaluate(isLastUsed), await second.evaluate(isLastUsed)]).toEqual([false, true]);

    await second.evaluate(() => void velmoraDesktop.windowControls.close());
    await expect.poll(() => windows.length).toBe(1);
    expect(await firstPage.evaluate(isLastUsed)).toBe(true);
    windows[0]!.close();
    expect(await ended).toBe(0);
  });
});
