/*
 * Tests the dialog with a set clock and the zone Asia/Tokyo, which is nine hours ahead of UTC. One
 * test follows a time to `onPick`, the other checks the times that are refused.
 */
import { PlatformContext } from '@velmora/hooks/platform/platform-context';
import { expect, onTestFinished, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { page, userEvent } from 'vitest/browser';
import { CustomSendTimeDialog, type CustomSendTimeDialogProps } from './custom-send-time-dialog';

const schedule = page.getByRole('button', { name: '排程', exact: true });
const part = (name: string) => page.getByRole('spinbutton', { name });

/** It is 10:00 on 15 July in Tokyo. */
async function openDialog(props: Partial<CustomSendTimeDialogProps> = {}) {
  vi.setSystemTime('2026-07-15T01:00:00Z');
  onTestFinished(() => void vi.useRealTimers());
  // This promise never settles, so the dialog stays in its saving state and the disabled button
  // can be checked.
  const onPick = vi.fn<CustomSendTimeDialogProps['onPick']>(() => new Promise(() => {}));
  await render(
    <PlatformContext value={{ currentTimeZone: { zone: () => 'Asia/Tokyo' } }}>
      <CustomSendTimeDialog title="排程傳送" onPick={onPick} onClose={() => {}} {...props} />
    </PlatformContext>,
  );
  return onPick;
}

test("starts with tomorrow at nine by the computer's clock, closes without a question, and confirms only once", async () => {
  const onClose = vi.fn<() => void>();
  const onPick = await openDialog({ onClose });
  await part('分').click();
  // Typing 30 turns 09:00 into 09:30 in Tokyo, which is 00:30 UTC. The mocked `onClose` unmounts
  // nothing, so the button can still be pressed after Escape.
  await userEvent.keyboard('30{Escape}');
  expect(onClose).toHaveBeenCalledOnce();
  await schedule.click();
  expect(onPick.mock.calls).toEqual([['2026-07-16T00:30:00.000Z', 'Asia/Tokyo']]);
  await expect.element(schedule).toBeDisabled();
});

test('refuses an empty time, and one that passed while the dialog was open', async () => {
  const onPick = await openDialog({ initial: '2026-07-15T01:05:00Z', warningFor: () => '可能不會送出' });
  await expect.element(page.getByText('可能不會送出')).toBeVisible();
  // Now 01:05:00 is only 30 seconds away, less than the minute that is required.
  vi.setSystemTime('2026-07-15T01:04:30Z');
  await schedule.click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('請選擇至少 1 分鐘之後的時間');

  // Without a time there is nothing to judge, so the alert goes away, but the button stays
  // disabled.
  await page.getByRole('button', { name: '清除時間' }).click();
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
  await expect.element(schedule).toBeDisabled();
  expect(onPick).not.toHaveBeenCalled();
});
