/*
 * Runs the transfer tab in a real browser against the practice site, from the export of a file to
 * its import. `openTransfer` renders the tab for one seeded table and waits until it is there. The
 * tests then act through the page and change how the site answers with `disturb` and `hold`,
 * mostly to check what happens when requests fail, overlap or end in an unusual order. The
 * locators are shared, as they are looked up again at each use.
 */
import { transferEndpoints } from '@velmora/core/custom-table/transfer/transfer-endpoints';
import { TRANSFER_TAB } from '@velmora/core/table-view/view-setting-path';
import {
  useTableList,
  useTableListReads,
  useTableListTables,
} from '@velmora/hooks/custom-table/use-table-list';
import { createBoxTab } from '@velmora/hooks/table-view/settings-box/box-tab';
import { openApp, type OpenAppOptions } from '@velmora/test-kit/apps/open-app';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { passTimeUntil } from '@velmora/test-kit/pass-time';
import { useEffect } from 'react';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { SEEDED_TABLES } from '../../../../../practice-site/src/features/custom-data/seed/seeded-tables';
import { TableTransferTab } from './table-transfer-tab';

/**
 * The table is looked up in the loaded list by its id, as the tab needs the whole table with its
 * rights. `prepare` runs before the app opens, so it is the place for anything that the first
 * requests must already meet.
 */
async function openTransfer({
  tableId = SEEDED_TABLES.publishers as string,
  prepare,
}: { tableId?: string } & Pick<OpenAppOptions, 'prepare'> = {}) {
  // Made outside `Screen`, so that a render does not replace it.
  const tab = createBoxTab(TRANSFER_TAB);
  function Screen() {
    const list = useTableList();
    const { ensureLoaded } = useTableListReads(list);
    // `void` makes the effect return undefined. React would otherwise take the promise for a
    // cleanup function.
    useEffect(() => void ensureLoaded(), [ensureLoaded]);
    const table = useTableListTables(list).find(({ id }) => id === tableId);
    return (
      <main className="h-full max-w-3xl overflow-y-auto p-5">
        {table && (
          <TableTransferTab
            basis={{ kind: 'dataset', tab }}
            live={{ view: null, table, importsFinished: 0 }}
          />
        )}
      </main>
    );
  }
  const app = await openApp({ app: Screen, seed: ['customData'], prepare });
  // The heading is there only after the table has been found, so the tests can act at once after
  // this.
  await expect.element(page.getByRole('heading', { name: '最近的匯入' })).toBeVisible();
  return app;
}

const exportButton = page.getByRole('button', { name: '匯出資料' });
/**
 * Matches the start of the label, since the button has other words while an import is running.
 */
const importButton = page.getByRole('button', { name: /^匯入/ });
/**
 * The label shows the file name once a file is chosen, so the pattern has to fit both that and the
 * first text.
 */
const target = page.getByLabelText(/CSV 檔案|\.csv/);
/**
 * A busy import shows no counts, so this finds only those that have ended.
 */
const runs = () => page.getByRole('listitem').filter({ hasText: '新增了' });

const csv = (name: string, text: string | Uint8Array<ArrayBuffer>) =>
  new File([text], name, { type: 'text/csv' });

/** Drops the file as a person does. */
function drop(file: File): void {
  const dataTransfer = new DataTransfer();
  dataTransfer.items.add(file);
  // The drag handlers are on the label and not on the input inside it.
  const box = document.querySelector('input[type=file]')!.closest('label')!;
  for (const type of ['dragenter', 'dragover', 'drop'])
    box.dispatchEvent(new DragEvent(type, { dataTransfer, bubbles: true, cancelable: true }));
}

test('an exported file can be imported again', async () => {
  const { saved, site } = await openTransfer();
  await expect.element(page.getByText('這個資料表有 3 筆資料會匯出。')).toBeVisible();
  await exportButton.click();
  await expect.poll(() => saved).toHaveLength(1);
  const { address, name } = saved[0] as { address: string; name: string };
  expect(name).toBe('出版社.csv');
  // The address can be relative to the site, which is not where the test page is served from.
  const file = await (await fetch(new URL(address, site.address))).blob();

  await expect.element(importButton).toBeDisabled();
  // The bytes are passed on as they came. Decoding and encoding them again could change the file
  // that is being tested.
  await target.upload(csv('出版社.csv', new Uint8Array(await file.arrayBuffer())));
  await expect.element(page.getByText('會新增 3 筆資料，本來就有的資料不會變動。')).toBeVisible();
  await expectAccessible();

  // The site gets the first start request, but its answer is lost. The import still has to be
  // reported as started, and the single run below proves that it was not made twice.
  await site.disturb({ method: 'POST', path: transferEndpoints.start.path, loseResponse: true, times: 1 });
  await importButton.click();
  await expect.element(page.getByText(/^匯入已經開始/)).toBeVisible();
  await expect.element(page.getByText('上傳 CSV 檔案')).toBeVisible();
  await expect.element(page.getByText('新增了 3 筆資料。')).toBeVisible();
  await expect.element(runs()).toHaveLength(1);
  // 3 rows from before and 3 imported ones. The count changes without a reload, because the list
  // reports the end of the import.
  await expect.element(page.getByText('這個資料表有 6 筆資料會匯出。')).toBeVisible();
});

// The import that started first ends last. If only the newest ended import were compared, its end
// would go unnoticed.
test('the number of rows is read again when an import ends after one that was started later', async () => {
  const run = (id: string, status: 'running' | 'finished', startedAt: string) => ({
    id,
    status,
    startedAt,
    tableId: SEEDED_TABLES.publishers,
    personId: 'lin',
    view: null,
    fileId: '',
    settings: null,
    counts: { rows: 1, options: 0 },
    warnings: [],
    failure: null,
  });
  const { site } = await openTransfer({
    async prepare({ tables }) {
      await tables.tableImports.put(run('long', 'running', '2026-01-01T00:00:00Z'));
      await tables.tableImports.put(run('short', 'finished', '2026-01-02T00:00:00Z'));
    },
  });
  await expect.element(page.getByText('匯入中')).toBeVisible();
  // Counts the requests for the number of rows. There is one when the tab opens, and the second
  // may come only after `long` has ended.
  const reads = async () => (await site.askedFor(transferEndpoints.info)).length;
  await expect.poll(reads).toBe(1);
  await site.tables.tableImports.patch('long', { status: 'finished' });
  // Two ended runs on the page mean that the list was read again, which is what has to cause the
  // second count.
  await passTimeUntil(() => runs().all().length === 2);
  await expect.poll(reads).toBe(2);
});

test('a file that cannot be read is refused with a message, and nothing is imported', async () => {
  await openTransfer();
  // The pattern /./ asks for some message, whatever its words. The last file has 30 × 1024 × 1024
  // = 31,457,280 characters of one byte each.
  const refused: [File, RegExp][] = [
    [csv('空的.csv', ''), /./],
    [csv('大五碼.csv', new Uint8Array([0xa4, 0xa4, 0xa4, 0xe5, 0x0a, 0xff])), /UTF-8/],
    [csv('照片.csv', new Uint8Array([0x89, 0x50, 0x4e, 0x47, 0, 0, 0, 1])), /./],
    [csv('大.csv', 'x'.repeat(30 * 1024 * 1024)), /最多只能匯入/],
  ];
  for (const [file, words] of refused) {
    drop(file);
    // Waits for the name of this file first, as the message of the file before it may still be on
    // the page.
    await expect.element(page.getByText(file.name, { exact: true })).toBeVisible();
    await expect.element(page.getByRole('alert')).toHaveTextContent(words);
    await expect.element(importButton).toBeDisabled();
  }
  // This file can be read but has nothing to import. That is told in the summary and not as an
  // error, and the button stays disabled all the same.
  drop(csv('別的.csv', '顏色\n紅'));
  await expect.element(page.getByText(/沒有東西可以匯入。$/)).toBeVisible();
  await expect.element(importButton).toBeDisabled();
});

test('a file that is dropped while the import of another one starts is kept', async () => {
  const { site } = await openTransfer();
  drop(csv('一.csv', '標題\n一號'));
  await expect.element(importButton).toBeEnabled();
  // Keeps the start request of the first file open, so that the second file is certain to be
  // dropped in the middle of it.
  const held = await site.hold(transferEndpoints.start);
  await importButton.click();
  await held.arrived();
  drop(csv('二.csv', '標題\n二號\n三號'));
  await expect.element(page.getByText(/^會新增 2 筆資料/)).toBeVisible();
  await held.release();
  await expect.element(page.getByText('新增了 1 筆資料。')).toBeVisible();
  // The end of the first start must clear only its own file. The second import proves that the
  // file is still usable and not just its name.
  await expect.element(page.getByText('二.csv')).toBeVisible();
  await importButton.click();
  await expect.element(page.getByText('新增了 2 筆資料。')).toBeVisible();
});

test('the rows of a table that was empty can be exported, also if they could not be counted', async () => {
  const { path } = transferEndpoints.info;
  const { site } = await openTransfer({
    // Answers only the first count with 0. Later ones would be real again, were it not for the
    // next `disturb`.
    prepare: ({ disturb }) => disturb({ path, answer: { body: { count: 0 } }, times: 1 }),
  });
  await expect.element(exportButton).toBeDisabled();
  // Has no `times`, so the count that follows the import fails as well. The old 0 must then no
  // longer disable the button.
  await site.disturb({ path, answer: { status: 500 } });
  drop(csv('一.csv', '標題\n一號'));
  await importButton.click();
  await expect.element(page.getByText('現在讀不到資料筆數，還是可以匯出。')).toBeVisible();
  await expect.element(exportButton).toBeEnabled();
});

test('a person with read access exports what they can see, and cannot import', async () => {
  await openTransfer({ tableId: SEEDED_TABLES.orders });
  await expect.element(exportButton).toBeEnabled();
  // Can be checked without waiting, since both sections are rendered together and the export
  // button is already there.
  expect(importButton.query()).toBeNull();
  await expect.element(page.getByText('這個資料表還沒有匯入過。')).toBeVisible();
});
