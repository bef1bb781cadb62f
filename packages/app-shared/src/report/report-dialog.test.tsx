/*
 * Drives `ReportDialog` with a fake `send`, so that each test decides when a report fails or
 * succeeds. The first test follows one draft through a failure, a second attempt and the closing
 * message. The second one unmounts the dialog while its request is still pending and listens on
 * `pageUnsavedWork`, where the failure must then appear.
 */
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { ReportDialog } from './report-dialog';

test("a failed report keeps the form, and a successful one replaces it with the site's message", async () => {
  // The first call rejects and later ones resolve, so the same button press gives first the error
  // and then the message.
  const send = vi
    .fn()
    .mockRejectedValueOnce(new Error('offline'))
    .mockResolvedValue({ kind: 'received', words: '收到了。' });
  const onBlock = vi.fn();
  const onClose = vi.fn();
  const screen = await render(
    <ReportDialog title="檢舉訊息" send={send} onClose={onClose} onBlock={onBlock} />,
  );
  const sendButton = screen.getByRole('button', { name: '送出檢舉' });
  await expect.element(sendButton).toBeDisabled();
  const note = screen.getByLabelText('說明（選填）');
  // 600 characters are put in, but the limit keeps 500, which the counter and both requests
  // confirm.
  await note.fill('字'.repeat(600));
  await expect.element(screen.getByText('500 / 500')).toBeVisible();
  await screen.getByRole('radio', { name: '垃圾訊息或詐騙' }).click();

  await sendButton.click();
  await expect.element(screen.getByRole('alert')).toHaveTextContent('檢舉沒有送出，請再試一次。');
  await expect.element(note).toHaveValue('字'.repeat(500));
  await sendButton.click();
  await expect.element(screen.getByRole('status')).toHaveTextContent('收到了。');
  // Both attempts must carry the same reason and note, which proves that the failure changed
  // nothing in the draft.
  expect(send.mock.calls).toEqual(Array(2).fill([{ reason: 'spam', note: '字'.repeat(500) }]));
  await expect.element(note).not.toBeInTheDocument();
  // After a success the draft no longer counts as unsaved work, so going to another page loses
  // nothing.
  expect(pageUnsavedWork.isLostBy({ to: '/board' })).toBe(false);
  // The focus moves to the dialog, so that a second Enter presses no other button.
  await expect.element(screen.getByRole('dialog')).toHaveFocus();

  await screen.getByRole('button', { name: '也封鎖這個人' }).click();
  expect(onBlock).toHaveBeenCalledOnce();
  await userEvent.keyboard('{Escape}');
  expect(onClose).toHaveBeenCalledOnce();
});

test('a report that fails after its dialog was closed is told', async () => {
  const told: (string | undefined)[] = [];
  onTestFinished(pageUnsavedWork.onLostWords((_words, refusal) => told.push(refusal)));
  // The promise stays open until `fail` is called, which allows the unmount to come before the
  // failure.
  const { promise: answer, reject: fail } = Promise.withResolvers<never>();
  const screen = await render(<ReportDialog title="檢舉訊息" send={() => answer} onClose={() => {}} />);
  await screen.getByRole('radio', { name: '其他' }).click();
  await screen.getByRole('button', { name: '送出檢舉' }).click();
  await expect.element(screen.getByRole('button', { name: '送出中…' })).toBeVisible();
  await screen.unmount();
  fail(new Error('offline'));
  await expect.poll(() => told).toEqual(['「檢舉訊息」：檢舉沒有送出，請再試一次。']);
});
