import { HttpError } from '@velmora/core/http/http-client';
import { createUnsavedWork } from '@velmora/core/workspace/unsaved-work';
import { handCalls } from '@velmora/test-kit/hand-calls';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { expect, onTestFinished, test, vi } from 'vitest';
import { createBackgroundSender } from '../../live-body/background-sender';
import { pageTitleOf, type PageTitles } from './page-title-store';

function open() {
  const logged = vi.spyOn(console, 'error').mockImplementation(() => {});
  onTestFinished(() => logged.mockRestore());
  const timers = createHandTimers();
  const rename = handCalls<[string, string], string | null>();
  const row = { title: 'Plan' };
  const unsavedWork = createUnsavedWork();
  const lost: string[] = [];
  const shared = {
    pageId: 'p',
    rename,
    timers,
    savedTitle: () => row.title,
    onRenamed: (title: string) => void (row.title = title),
    onTitleLost: (_: unknown, title: string) => void lost.push(title),
    titles: new Map() as PageTitles,
    backgroundSender: createBackgroundSender({ unsavedWork, signOutHasBegun: () => false, timers }),
  };
  const draw = () => {
    const { getState } = pageTitleOf(shared);
    getState().opened(shared);
    return getState;
  };
  const sent = () => rename.calls.map(({ args }) => args[1]);
  const holdsUnload = () => unsavedWork.isLostBy('close');
  return { title: draw(), lost, holdsUnload, draw, rename, row, sent, pass: timers.pass };
}

test('sends the trimmed title after a pause, and never an empty or unchanged one', async () => {
  const { title, sent, pass, rename, row } = open();
  for (const text of ['  ', ' Plan ']) {
    title().edited(text);
    await pass(600);
  }
  for (const text of ['A', 'Ab', 'Abc ']) {
    title().edited(text);
    await pass(599);
  }
  expect(sent()).toEqual([]);
  await pass(1);
  await rename.at(0).answer(null);
  expect([sent(), row.title, title().renameMayBeLost()]).toEqual([['Abc'], 'Abc', false]);
});

test('an unfinished Chinese word is shown but not sent, and a cancelled one does not change the title', async () => {
  const { title, sent, pass } = open();
  title().composing('Planㄐ');
  title().composing('Planㄐㄧ');
  await pass(600);
  title().dropComposition();
  expect([title().draft, sent()]).toEqual(['Plan', []]);
  title().composing('Planㄐ');
  title().edited('Plan計');
  await pass(600);
  expect(sent()).toEqual(['Plan計']);
});

test("a title that was not edited does not revert a colleague's change", async () => {
  const { title, sent, pass, row } = open();
  row.title = '計畫';
  title().schedule();
  await pass(600);
  expect(sent()).toEqual([]);
});

test("a title that was not edited shows a colleague's change, but no row that is older than its own", async () => {
  const { title, sent, pass, rename } = open();
  const at = (second: number) => `2026-07-01T16:00:0${second}.000000`;
  title().followRow('Plan', at(1));
  title().followRow('計畫', at(2));
  expect(title().draft).toBe('計畫');

  title().edited('計畫二');
  title().followRow('別的', at(3));
  await pass(600);
  await rename.at(0).answer(null);
  title().followRow('計畫二', at(5));
  title().followRow('別的', at(3));
  expect([title().draft, sent()]).toEqual(['計畫二', ['計畫二']]);
});

test('a title that was emptied is shown again when the input loses the focus', async () => {
  const { title, sent, pass, row } = open();
  const at = (second: number) => `2026-07-01T16:00:0${second}.000000`;
  title().edited('');
  row.title = '計畫';
  title().followRow('計畫', at(1));
  expect(title().draft).toBe('');
  title().left();
  await pass(0);
  expect(title().draft).toBe('計畫');
  title().followRow('計畫二', at(2));
  await pass(600);
  expect([title().draft, sent()]).toEqual(['計畫二', []]);
});

test('a title that was emptied while earlier ones were being saved shows the last of them again', async () => {
  const { title, sent, pass, rename } = open();
  for (const text of ['計', '計畫', '']) {
    title().edited(text);
    await pass(600);
  }
  title().left();
  await rename.at(0).answer(null);
  expect(title().draft).toBe('');
  await rename.at(1).answer(null);
  await pass(0);
  expect([title().draft, sent()]).toEqual(['計畫', ['計', '計畫']]);
});

test('of two titles that are typed at once, the later save stays', async () => {
  const { title, pass, rename, row, sent } = open();
  const at = (second: number) => `2026-07-01T16:00:0${second}.000000`;
  title().edited('Plan 甲');
  title().followRow('Plan 乙', at(2));
  expect(title().draft).toBe('Plan 甲');
  await pass(600);
  await rename.at(0).answer(at(4));
  expect([sent(), row.title]).toEqual([['Plan 甲'], 'Plan 甲']);
  title().followRow('Plan 乙丙', at(5));
  expect(title().draft).toBe('Plan 乙丙');
});

test('a title that a colleague has given before a slow response arrives is shown', async () => {
  const { title, pass, rename, row } = open();
  const at = (second: number) => `2026-07-01T16:00:0${second}.000000`;
  const follow = (words: string, second: number) => {
    row.title = words;
    title().followRow(words, at(second));
  };
  follow('Plan', 1);
  title().edited('計畫');
  await pass(600);
  follow('計畫', 2);
  follow('計畫二', 4);
  await rename.at(0).answer(at(2));
  expect([title().draft, row.title]).toEqual(['計畫二', '計畫二']);

  title().edited('計畫三');
  await pass(600);
  follow('別的', 6);
  await rename.at(1).answer(at(5));
  expect([title().draft, row.title]).toEqual(['別的', '別的']);

  title().edited('計畫四');
  await pass(600);
  follow('又一個', 7);
  await rename.at(2).answer(at(8));
  expect([title().draft, row.title]).toEqual(['計畫四', '計畫四']);
});

test('of two titles that are saved in the same second, both windows show the one that stays', async () => {
  const { title, pass, rename, row } = open();
  const at = '2026-07-01T16:00:02.000000';
  const follow = (words: string) => title().followRow((row.title = words), at);
  title().edited('甲');
  await pass(600);
  follow('甲');
  follow('乙');
  await rename.at(0).answer(at);
  expect([title().draft, row.title]).toEqual(['乙', '乙']);

  title().edited('丙');
  await pass(600);
  follow('丁');
  await rename.at(1).answer(at);
  follow('丙');
  expect([title().draft, row.title]).toEqual(['丙', '丙']);
});

test('a title that is restored in the second in which it was replaced stays, although the row of the other one arrives late', async () => {
  const { title, pass, rename } = open();
  const at = '2026-07-01T16:00:02.000000';
  title().edited('新的標題');
  await pass(600);
  await rename.at(0).answer(at);
  title().showRestored('Plan');
  for (const late of ['新的標題', 'Plan']) title().followRow(late, at);
  expect(title().draft).toBe('Plan');
});

test('changing the title back before the response is sent too, after the first request', async () => {
  const { title, sent, pass, rename } = open();
  for (const text of ['計畫', 'Plan']) {
    title().edited(text);
    await pass(600);
  }
  expect(sent()).toEqual(['計畫']);
  await rename.at(0).answer(null);
  expect([sent(), title().draft]).toEqual([['計畫', 'Plan'], 'Plan']);
});

test('a failed rename is repeated, even after the page was closed', async () => {
  const { title, draw, sent, pass, rename, row } = open();
  title().edited('計畫');
  await pass(600);
  await rename.at(0).fail();
  expect([title().renameFailure?.title, title().renameMayBeLost()]).toEqual(['計畫', true]);
  await pass(1000);
  await rename.at(1).fail();

  title().closed();
  await rename.at(2).fail();
  expect(draw()().draft).toBe('計畫');
  await pass(1000);
  await rename.at(3).answer(null);
  await pass(60_000);
  expect([row.title, sent().length]).toEqual(['計畫', 4]);
});

test('a title that waits for a slow request keeps the window from closing, even after the page was closed', async () => {
  const { title, holdsUnload, pass, rename, row } = open();
  title().edited('計');
  await pass(600);
  expect(title().renameMayBeLost()).toBe(false);
  title().edited('計畫');
  expect(title().renameMayBeLost()).toBe(true);

  title().closed();
  await rename.at(0).answer(null);
  expect(holdsUnload()).toBe(true);
  await rename.at(1).answer(null);
  await pass(0);
  expect([row.title, holdsUnload()]).toEqual(['計畫', false]);
});

test('a page that is opened again on a slow line shows the title that was typed last, and its next title stays', async () => {
  const { title, draw, sent, pass, rename, row } = open();
  for (const text of ['計', '計畫']) {
    title().edited(text);
    await pass(600);
  }
  title().closed();
  const next = draw();
  expect(next().draft).toBe('計畫');
  next().edited('計畫二');
  await pass(600);
  for (const index of [0, 1, 2]) await rename.at(index).answer(null);
  expect([sent(), row.title, next().draft]).toEqual([['計', '計畫', '計畫二'], '計畫二', '計畫二']);
});

test('a refused rename is not repeated', async () => {
  const { title, sent, pass, rename } = open();
  title().edited('計畫');
  await pass(600);
  await rename.at(0).fail(new HttpError(403, ''));
  await pass(60_000);
  expect([sent().length, title().renameFailure?.title]).toEqual([1, '計畫']);
});

test('a title that failed before the page was opened again never replaces a newer one', async () => {
  const { title, draw, sent, pass, rename, row } = open();
  title().edited('舊');
  title().closed();
  const next = draw();
  next().edited('新');
  await rename.at(0).fail();
  await pass(600);
  await rename.at(1).answer(null);
  await pass(60_000);
  expect([row.title, sent()]).toEqual(['新', ['舊', '新']]);
});

test('a title that is refused after the page was closed is reported, and not shown again', async () => {
  const { title, draw, pass, rename, lost } = open();
  title().edited('計畫');
  title().closed();
  await rename.at(0).fail(new HttpError(403, ''));
  await pass(60_000);
  expect([lost, draw()().draft]).toEqual([['計畫'], 'Plan']);
});

test('restoring a title cancels a waiting rename, and is repeated after a running one', async () => {
  const { title, sent, pass, rename } = open();
  title().edited('計畫');
  title().showRestored('初稿');
  title().schedule();
  await pass(600);
  expect(sent()).toEqual([]);

  title().edited('計畫');
  await pass(600);
  title().showRestored('初稿');
  await pass(0);
  await rename.at(0).answer(null);
  expect(sent()).toEqual(['計畫', '初稿']);
});
