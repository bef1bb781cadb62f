/*
 * Browser tests for the dialogs around a row. The first groups open a real row modal against a
 * test site, whose requests can be held, refused or stripped of their response, and then check
 * both the screen and the stored row. The later tests render a single dialog with literal data and
 * record its callbacks in an array. In the held cases the order matters: the hold is placed before
 * the action that sends the request, and released only after the step under test.
 */
import { rowEndpoints } from '@velmora/core/custom-data/row/row-endpoints';
import { loadedRead } from '@velmora/core/async/read';
import { openRows } from '@velmora/test-kit/custom-data/open-rows';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { passTimeUntil } from '@velmora/test-kit/pass-time';
import { setOnline } from '@velmora/test-kit/set-online';
import { useState } from 'react';
import { describe, expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { page, userEvent } from 'vitest/browser';
import { FieldChangeConfirm } from '../../custom-table/fields/field-change-confirm';
import { InlineDeleteConfirm } from '../../table-view/settings-box/inline-delete-confirm';
import { TablePickerDialog, type PickableRow } from './table-picker-dialog';
import { TrashedRowBox } from './trashed-row-box';

/**
 * Presses the button in the row modal that opens one of its dialogs.
 */
const step = (name: string) => page.getByTestId(`row-step-${name}`).click();
const dialog = (name: string) => page.getByRole('dialog', { name });

/**
 * Opens the row 潮間帶 and waits for a line of its content, so that a test does not begin while the
 * content is still loading.
 */
async function openRow(setting?: Parameters<typeof openRows>[0]) {
  const rows = await openRows(setting);
  await rows.open('潮間帶');
  await expect.element(page.getByText('退潮之後')).toBeVisible();
  return rows;
}

describe('the dialog for 轉為文件', () => {
  test('includes the text that was typed last, and opens the page', async () => {
    // The stub app only has to draw a text that shows the navigation has happened.
    const { title, site, path } = await openRow({ at: '/dataset', apps: { document: () => <p>文件</p> } });
    await title.click();
    await userEvent.keyboard('{End}的書');
    // There is no wait for a save after typing, so the conversion itself has to cover the pending
    // title.
    await step('convert');
    await expect.element(dialog('轉為文件').getByRole('checkbox')).toBeChecked();
    await expectAccessible(dialog('轉為文件'));
    await page.getByTestId('row-convert').click();
    await expect.element(page.getByText('文件', { exact: true })).toBeVisible();
    // The last part of the path is the id of the new page, which leads to the stored record.
    const made = await site.tables.document_pages.get(path().split('/').at(-1)!);
    expect(made?.title).toBe('潮間帶的書');
  });

  test('does nothing after 取消, and opens no page if it is cancelled while it runs', async () => {
    const { title, site, path, count } = await openRow({
      at: '/dataset',
      apps: { document: () => <p>文件</p> },
    });
    const convert = async () => {
      await step('convert');
      await page.getByTestId('row-convert').click();
    };
    const cancel = () => dialog('轉為文件').getByRole('button', { name: '取消' }).click();
    // Held before the first key is typed, so that the save of the title is certain to be caught.
    const saving = await site.hold(rowEndpoints.update);
    await title.click();
    await userEvent.keyboard('!');
    await convert();
    await saving.arrived();
    // First case: the dialog is cancelled while the conversion still waits for the title to be
    // saved.
    await cancel();
    await saving.release();
    // The saved hint shows that the held save has finished. Counting earlier could give 0 merely
    // because nothing had had time to run.
    await expect.element(page.getByText('已儲存')).toBeVisible();
    expect(await count(rowEndpoints.convert)).toBe(0);

    // Second case: the convert request has already arrived, so cancelling cannot undo it. The page
    // is made, but the person stays where they are and gets a message with a button to open it.
    const converting = await site.hold(rowEndpoints.convert);
    await convert();
    await converting.arrived();
    await cancel();
    const before = path();
    await converting.release();
    await expect.element(page.getByText('已轉為文件。')).toBeVisible();
    expect(path()).toBe(before);
    await page.getByRole('button', { name: '開啟', exact: true }).click();
    await expect.element(page.getByText('文件', { exact: true })).toBeVisible();
  });

  test('creates no page while something is unsaved', async () => {
    const { title, site, count } = await openRow();
    // With each PATCH of a row answered by 503, the typed "!" stays unsaved.
    await site.disturb({ method: 'PATCH', path: '/custom-data/api/rows/*', answer: { status: 503 } });
    await title.click();
    await userEvent.keyboard('!');
    await step('convert');
    await page.getByTestId('row-convert').click();
    await expect
      .element(dialog('轉為文件').getByRole('alert'))
      .toHaveTextContent('剛才的修改還沒存起來，所以沒有轉換。請確認連線之後再試一次。');
    // The alert alone would not prove this: the convert request must not have been sent at all.
    expect(await count(rowEndpoints.convert)).toBe(0);
  });
});

test('版本紀錄 shows an old version of a row, and restores it', async () => {
  const { title, ids, stored, hint } = await openRow();
  const phone = page.getByRole('textbox', { name: '電話' });
  await title.click();
  await userEvent.keyboard('!');
  // Two fields are changed, the title and 電話, so the restore is checked on a built-in value and on
  // a custom field.
  await phone.click();
  await userEvent.keyboard('0912{Tab}');
  await step('history');
  const history = dialog('版本紀錄');
  // 起點 is the version from before the edits, so its title has no "!".
  await history.getByText('起點').click();
  await expect.element(history.getByRole('heading', { name: '潮間帶', exact: true })).toBeVisible();
  await expect.element(history.getByText('第一行')).toBeVisible();
  await expect.element(history.getByText('退潮之後')).toBeVisible();
  await expectAccessible(history);
  await page.getByTestId('history-restore').click();
  await expect.element(title).toHaveValue('潮間帶');
  await userEvent.keyboard('{Escape}');
  await expect.element(history).not.toBeInTheDocument();
  await expect.element(phone).toHaveValue('');
  await expect.element(hint).toHaveTextContent('已儲存');
  // The phone had no value at the start. Restoring removes the key from the stored values instead
  // of leaving an empty string there.
  expect((await stored()).field_values[ids['電話']!]).toBeUndefined();
});

test('版本紀錄 also restores a row whose content is not on the screen, and says that the content stays', async () => {
  // Hiding the content card means the row is opened without its content on the screen. `openRows`
  // is used directly because `openRow` waits for a content line that would not appear.
  const { title, open, stored, rowId, site } = await openRows({ cards: { content: { hidden: true } } });
  await open('潮間帶');
  await title.click();
  await userEvent.keyboard('{End}二');
  await step('history');
  const history = dialog('版本紀錄');
  await history.getByText('起點').click();
  await page.getByTestId('history-restore').click();
  // The restore button leads to a question first in this case, since only a part of the version
  // can be brought back.
  const question = page.getByRole('alertdialog');
  await expect.element(question).toHaveTextContent('這裡沒有顯示內容，所以內容不會還原。');
  await question.getByRole('button', { name: '還原' }).click();
  await expect.element(title).toHaveValue('潮間帶');
  expect((await stored()).title).toBe('潮間帶');
  // The content is read from the service, because the screen does not show it.
  expect(await site.services.customData.lines(rowId)).toEqual(['退潮之後']);
});

describe('the dialog for 分享與權限', () => {
  test('saves a typed link before it closes, and stays open at the first press if that fails', async () => {
    const { stored, site } = await openRow();
    await step('share');
    const share = dialog('分享與權限');
    const link = page.getByTestId('share-slug-input');
    await link.click();
    await userEvent.keyboard('tide');
    // Escape is pressed straight after typing, so closing the dialog is what has to store the
    // link.
    await userEvent.keyboard('{Escape}');
    await expect.element(share).not.toBeInTheDocument();
    expect((await stored()).slug).toBe('tide');

    await step('share');
    await expect.element(link).toHaveValue('tide');
    // The refusal is set up only now, after the first link was saved, so that the dialog opens
    // again with "tide".
    const refusal = { status: 422, body: { message: '這個連結已經有人使用。' } };
    await site.disturb({ path: rowEndpoints.setSlug.path, answer: refusal });
    await link.click();
    await userEvent.keyboard('{End}-a');
    await page.getByTestId('share-close').click();
    await expect.element(page.getByTestId('share-slug-error')).toHaveTextContent('這個連結已經有人使用。');
    // The second press closes the dialog although the link is still refused, so a person is not
    // trapped in it.
    await page.getByTestId('share-close').click();
    await expect.element(share).not.toBeInTheDocument();
  });

  test('gives a row its own Grant List and makes it public, even if the responses are lost', async () => {
    const { stored, count, site } = await openRow();
    expect((await stored()).inherits).toBe(true);
    await step('share');
    const share = dialog('分享與權限');
    // Public sharing is not available while the row inherits its permissions. The second half of
    // the test can press this button because the row has its own list by then.
    await expect.element(share.getByRole('button', { name: '公開分享' })).toBeDisabled();
    await share.getByRole('tab', { name: '權限' }).click();
    await share.getByRole('button', { name: '獨立設置資料權限' }).click();
    await expectAccessible(share);
    // Counted before the save, so that a later increase shows the row was read again after the
    // response was lost.
    const reads = await count(rowEndpoints.read);
    // The site carries out the request but its answer does not arrive, and only for the first PUT.
    await site.disturb({ method: 'PUT', path: '/custom-data/api/rows/*', loseResponse: true, times: 1 });
    await share.getByRole('button', { name: '儲存' }).click();
    await passTimeUntil(() => !share.query());
    await expect.poll(() => count(rowEndpoints.read)).toBeGreaterThan(reads);
    expect((await stored()).inherits).toBe(false);

    await step('share');
    const isPublic = share.getByRole('button', { name: '公開分享' });
    await site.disturb({ path: rowEndpoints.setPublic.path, loseResponse: true, times: 1 });
    await isPublic.click();
    // Two requests are expected: the one whose response was lost, and its repeat. The state must
    // end as public, so the repeat must not switch it back.
    await passTimeUntil(async () => (await count(rowEndpoints.setPublic)) === 2);
    await expect.element(isPublic).toBeEnabled();
    await expect.element(isPublic).toHaveAttribute('aria-pressed', 'true');
    expect((await stored()).is_public).toBe(true);
  });

  test('tells that 權限 was refused after the person has gone to another app', async () => {
    const { site, router } = await openRow({ at: '/dataset', apps: { document: () => <p>文件</p> } });
    await step('share');
    const share = dialog('分享與權限');
    await share.getByRole('tab', { name: '權限' }).click();
    await share.getByRole('button', { name: '獨立設置資料權限' }).click();
    // Describes the request once, so that the hold and the failure apply to the same one.
    const save = { method: 'PUT', path: `${rowEndpoints.read.path}/permissions` };
    const held = await site.hold(save);
    await site.disturb({ ...save, times: 1, answer: { status: 500 } });
    await share.getByRole('button', { name: '儲存' }).click();
    // The request must have reached the site before the navigation. Otherwise the test could leave
    // the page with nothing under way.
    await held.arrived();
    await router.navigate('/document');
    await expect.element(share).not.toBeInTheDocument();
    await held.release();
    // The dialog is gone by now, so the message has to appear outside it, and it names the part
    // that failed.
    await expect.element(page.getByText('「權限」：存不起來')).toBeVisible();
  });
});

test('offline, 版本紀錄 and 分享與權限 say that they need a connection, and Escape closes only that dialog', async () => {
  // The row is opened while still online, because only the two dialogs are under test without a
  // connection.
  const { box } = await openRow();
  setOnline(false);
  for (const [name, title] of [
    ['history', '版本紀錄'],
    ['share', '分享與權限'],
  ] as const) {
    await step(name);
    await expect.element(dialog(title).getByText('需要連線才能查看')).toBeVisible();
    await userEvent.keyboard('{Escape}');
    await expect.element(dialog(title)).not.toBeInTheDocument();
  }
  // Escape was pressed once for each dialog, and the row modal beneath them has received neither.
  await expect.element(box).toBeVisible();
});

/**
 * Builds a table entry that is the person's own and in no project. The id doubles as the name, so
 * a test can find the entry by the same text that `onPick` reports.
 */
const row = (id: string, more: Partial<PickableRow> = {}): PickableRow => ({
  id,
  name: id,
  project: null,
  reader_is_member: false,
  is_mine: true,
  ...more,
});

test('the arrow keys choose among the tables of all groups, and only 確定 confirms the choice', async () => {
  // Collects picks and closings in one list, so an unexpected closing would also fail the
  // comparisons below.
  const told: unknown[] = [];
  const shop = { id: 'shop', name: '港邊書店' };
  await render(
    <TablePickerDialog
      title="選擇看板"
      rows={loadedRead([
        row('採購'),
        row('書籍', { project: shop, reader_is_member: true }),
        row('借來的', { is_mine: false }),
      ])}
      projects={[shop]}
      current="書籍"
      onPick={(id) => told.push(id)}
      onClose={() => told.push('closed')}
    />,
  );
  // Reads the group headings in the order in which they are drawn.
  const names = () =>
    page
      .getByRole('heading', { level: 3 })
      .elements()
      .map((each) => each.textContent);
  // The order differs from that of the rows: the project of 書籍 comes first, then 分享 for the
  // borrowed table, then 私人 for 採購.
  expect(names()).toEqual(['港邊書店', '分享', '私人']);
  const confirm = page.getByRole('button', { name: '確定' });
  // 書籍 is already the current table, so there is no new choice to confirm yet.
  await expect.element(confirm).toBeDisabled();
  await page.getByRole('radio', { name: /書籍/ }).click();
  // Each press crosses into the next group: from 書籍 in the project to 借來的, then to 採購. With
  // separate radio groups the focus would stay within one heading.
  for (const name of ['借來的', '採購']) {
    await userEvent.keyboard('{ArrowDown}');
    await expect.element(page.getByRole('radio', { name })).toHaveFocus();
  }
  await expect.element(page.getByRole('radio', { name: '採購' })).toBeChecked();
  // The radio has moved twice, yet nothing was reported.
  expect(told).toEqual([]);
  await confirm.click();
  expect(told).toEqual(['採購']);
});

test('hidden characters in names are marked wherever a table is picked or a deletion is confirmed', async () => {
  // U+202E is the right-to-left override. It is invisible itself but reverses how the text after
  // it is displayed, so a name could be read as a different one.
  const name = '採購\u202E單訂';
  const message = `會清除「${name}」。`;
  const picker = await render(
    <TablePickerDialog
      title="選擇"
      rows={loadedRead([{ ...row('a'), name }])}
      onPick={() => {}}
      onClose={() => {}}
    />,
  );
  await expect.element(page.getByRole('radio')).toHaveTextContent('採購[U+202E]單訂');
  await picker.unmount();

  // The name occurs twice, alone and inside the message, and both places must show the mark.
  const changes = [{ key: 'a', name, message, level: 'wipe', fromLabel: null, toLabel: null } as const];
  const question = await render(
    <FieldChangeConfirm changes={changes} onConfirm={() => {}} onCancel={() => {}} />,
  );
  const marked = '會清除「採購[U+202E]單訂」。';
  await expect.element(page.getByRole('alertdialog')).toHaveTextContent(`採購[U+202E]單訂${marked}`);
  await question.unmount();

  // Here the name arrives only as part of a finished sentence, so the marking has to work on the
  // whole question.
  await render(
    <InlineDeleteConfirm
      label="刪除看板"
      question={message}
      readLine={async () => ''}
      failedLine=""
      onConfirm={() => {}}
    />,
  );
  await page.getByRole('button', { name: '刪除看板' }).click();
  await expect.element(page.getByText(marked)).toBeVisible();
});

test('a row in the 垃圾桶 is restored at once, but deleted for good only after a question', async () => {
  const told: string[] = [];
  // Holds the permission in state so that it can change while the box is open. The box calls
  // `onClose` on Escape, which here grants the permission instead of closing.
  function Host() {
    const [mayDelete, allow] = useState(false);
    // Only the two values this test relies on are given. The title is a single space, which must
    // be shown as 無標題.
    const trashed = {
      title: ' ',
      can_delete_forever: mayDelete,
    } as Parameters<typeof TrashedRowBox>[0]['row'];
    return (
      <TrashedRowBox
        row={trashed}
        onClose={() => allow(true)}
        onRestore={() => told.push('restore')}
        onForceDelete={() => told.push('delete')}
      />
    );
  }
  await render(<Host />);
  await expect.element(dialog('無標題').getByText('這筆資料在垃圾桶裡。')).toBeVisible();
  const remove = page.getByRole('button', { name: '永久刪除' });
  await expect.element(remove).not.toBeInTheDocument();
  await page.getByRole('button', { name: '還原' }).click();
  // Calls `onClose` of the host, after which the delete button appears.
  await userEvent.keyboard('{Escape}');
  await remove.click();
  const question = page.getByRole('alertdialog');
  await expect.element(question.getByText('永久刪除「無標題」？')).toBeVisible();
  // This Escape answers the question with no: it closes, and nothing is deleted.
  await userEvent.keyboard('{Escape}');
  await expect.element(question).not.toBeInTheDocument();
  await remove.click();
  await question.getByRole('button', { name: '永久刪除' }).click();
  // One entry for each action shows that the cancelled question added no deletion.
  expect(told).toEqual(['restore', 'delete']);
});
