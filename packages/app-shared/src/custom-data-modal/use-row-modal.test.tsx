/*
 * Checks what happens to typed text when its dialog disappears without being closed by its own
 * button. openBox signs in to a test site, draws one field on top of useRowModal and types a new
 * contact. Each test then calls goBack, which unmounts the dialog, and reads the contact from the
 * site's tables. One test lets the save through and the other makes it fail.
 */
import { readRow } from '@velmora/core/custom-data/row/row-requests';
import { readTable } from '@velmora/core/custom-table/table/table-requests';
import { useRowPendingValues } from '@velmora/hooks/custom-data/row-modal/use-row-modal-state';
import { useRowModal } from '@velmora/hooks/custom-data/row-modal/use-row-modal';
import { PageLeaveScope } from '@velmora/hooks/live-body/page-leave-scope';
import { openApp } from '@velmora/test-kit/apps/open-app';
import { startRemoteSite } from '@velmora/test-kit/site/remote-site';
import { signInOn } from '@velmora/test-kit/site/site-client';
import { useState } from 'react';
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { FieldInput } from '../custom-table/field-input/field-input';
import { useRefusalToast } from '../toast/use-refusal-toast';

/** Opens a publisher of the bookshop in a dialog that shows only its 聯絡人 and is closed by the browser's Back. */
async function openBox() {
  const site = await startRemoteSite({ seeds: ['customData'] });
  const { http } = await signInOn(site, 'lin');
  const stored = await site.tables.customRows.find({ title: '浪花文化' });
  const [row, table] = await Promise.all([readRow(http, stored!.id), readTable(http, stored!.tableId)]);
  const field = table.fields.find(({ name }) => name === '聯絡人')!;

  function Box() {
    const [held, setHeld] = useState(row);
    const modal = useRowModal({
      row: held,
      view: null,
      table: () => table,
      socketId: () => null,
      person: { id: 'lin', name: '林怡君', avatarUrl: null },
      now: () => new Date(),
      seedBody() {},
      queueChildBlock() {},
      openPage() {},
      onUpdated: setHeld,
      onClose() {},
      warn: useRefusalToast(),
    });
    const pending = useRowPendingValues(modal);
    // A pending value is found with `in` and not by its truth, because a field that was just
    // cleared must also win over the stored value.
    const value = String(field.id) in pending ? pending[field.id] : held.field_values[field.id];
    return (
      <FieldInput field={field} value={value} onChange={(next) => modal.fields.change(field.id, next)} />
    );
  }
  let goBack = () => {};
  function Page() {
    const [isOpen, setOpen] = useState(true);
    goBack = () => setOpen(false);
    // Only the dialog is removed by goBack. PageLeaveScope stays mounted around it, as the page
    // does in the app.
    return <PageLeaveScope>{isOpen && <Box />}</PageLeaveScope>;
  }

  const { screen } = await openApp({ app: Page, site });
  // The stored contact is cleared first, so the text that is typed next is the whole value.
  await screen.getByLabelText('聯絡人').fill('');
  await userEvent.keyboard('許店長');
  return {
    site,
    screen,
    // The variable goBack is assigned again at each render of Page, so it is looked up when the
    // test calls it.
    goBack: () => goBack(),
    contact: async () => (await site.tables.customRows.get(row.id))!.values[field.id]?.[0],
  };
}

test('text in a dialog that was closed by Back is saved', async () => {
  const { goBack, contact } = await openBox();
  goBack();
  await expect.poll(contact).toBe('許店長');
});

test('text that is lost with its dialog is named in a toast', async () => {
  const { site, screen, goBack, contact } = await openBox();
  // This must be set before goBack, because leaving the dialog is what the test expects to send
  // the last save.
  await site.disturb({ method: 'PATCH', answer: { status: 500 } });
  goBack();
  await expect.element(screen.getByText('「浪花文化」有修改沒有存起來：聯絡人')).toBeVisible();
  await expect.element(screen.getByRole('button', { name: '複製內容' })).toBeVisible();
  // The site still has the contact from its seed, so the refused save changed nothing.
  expect(await contact()).toBe('許小姐');
});
