import { rowsListEndpoints } from '@velmora/core/custom-data/rows-list/rows-list-endpoints';
import { tableEndpoints } from '@velmora/core/custom-table/table/table-endpoints';
import { openApp, type OpenAppOptions } from '@velmora/test-kit/apps/open-app';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { SEEDED_VIEWS } from '../../../practice-site/src/features/custom-data/seed/seeded-tables';
import BoardApp from './board-app';

const AT_PICKS = `/board/${SEEDED_VIEWS.picks}`;
const button = (name: string) => page.getByRole('button', { name, exact: true });
const heading = () => page.getByRole('heading', { level: 1 });
const box = (name?: string) => page.getByRole('dialog', { name });
const card = (title: string) => page.getByTestId('board-card').filter({ hasText: title });

const openBoard = (at = '/board', options: Partial<OpenAppOptions> = {}) =>
  openApp({ app: BoardApp, at, seed: ['customData'], ...options });

beforeEach(() => page.viewport(1280, 800));

test('the address names the picked view and the open row, and Back leads out of both', async () => {
  const { path, router } = await openBoard('/board/?x=1');
  await expect.poll(() => location.pathname + location.search).toBe('/board?x=1');
  await expect.element(button('所有看板')).toHaveAttribute('aria-current', 'true');
  await expect.element(card('盤點')).toBeVisible();
  await expectAccessible();

  await button('選書').click();
  await expect.element(heading()).toHaveTextContent('選書');
  await expect.poll(path).toBe(AT_PICKS);
  await expect.element(card('盤點')).not.toBeInTheDocument();
  await card('燈塔管理員').click();
  await expect.element(box('燈塔管理員')).toBeVisible();
  expect(path()).toMatch(`${AT_PICKS}/data/`);
  void router.navigate(-1);
  await expect.element(box()).not.toBeInTheDocument();
  void router.navigate(-1);
  await expect.element(heading()).toHaveTextContent('所有看板');
  void router.navigate('/board/no//such');
  await expect.poll(path).toBe('/board');
});

test('a failed read is no empty board, of the lists or of the cards', async () => {
  await openBoard(AT_PICKS, {
    async prepare({ disturb }) {
      await disturb({ path: tableEndpoints.list.path, answer: { status: 503 }, times: 1 });
      await disturb({ path: rowsListEndpoints.rows.path, answer: { status: 503 }, times: 2 });
    },
  });
  await expect.element(page.getByRole('alert')).toHaveTextContent('讀取看板的清單失敗');
  await button('再試一次').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('讀取看板的資料失敗');
  await expect.element(page.getByTestId('board-empty')).not.toBeInTheDocument();
  await button('再試一次').click();
  await expect.element(card('燈塔管理員')).toBeVisible();
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
});
