import { HttpError } from '@velmora/core/http/http-client';
import { closeWithPage } from '@velmora/core/web/leave/dialogs-of-page';
import { openHook } from '@velmora/test-kit/apps/open-hook';
import { expect, test } from 'vitest';
import { useProjectGone } from './use-project-gone';

test('a project that the person has lost stays while a dialog is open over it', async () => {
  const closeDialog = closeWithPage(() => {});
  let closes = 0;
  const error = new HttpError(404, '');
  const { result } = await openHook(() => useProjectGone({ error }, () => (closes += 1)));
  expect([result.current, closes]).toEqual([false, 0]);
  closeDialog();
  await expect.poll(() => [result.current, closes]).toEqual([true, 1]);
});
