import type { BoxRow } from '@velmora/core/custom-data/row/custom-data-row';
import { openHook } from '@velmora/test-kit/apps/open-hook';
import { setOnline } from '@velmora/test-kit/set-online';
import { useState } from 'react';
import { expect, test } from 'vitest';
import { useOpenRow } from './use-open-row';

const rowOf = (title: string, readOnly = false) => ({ id: '7', title, read_only: readOnly }) as BoxRow;

test('an open row is not replaced by the copy on the device when the connection is lost', async () => {
  const { result } = await openHook(() => {
    const [row, setPageRow] = useState(rowOf('現在的'));
    return { title: useOpenRow(row).title, pageTitle: row.title, setPageRow };
  });
  const shows = (title: string) => expect.poll(() => result.current.title).toBe(title);

  setOnline(false);
  result.current.setPageRow(rowOf('這台裝置的', true));
  // This row is not a copy from the device, but the response of a save that still reached the site. So it is shown.
  result.current.setPageRow(rowOf('存好的'));
  await shows('存好的');
  result.current.setPageRow(rowOf('這台裝置的', true));
  await expect.poll(() => result.current.pageTitle).toBe('這台裝置的');
  setOnline(true);
  await shows('存好的');
  result.current.setPageRow(rowOf('同事改的', true));
  await shows('同事改的');
});
