/*
 * Checks that pictures picked at the same time do not overwrite each other, and that a new file
 * gets an address before it enters the value. The hook runs with real state around it, so each
 * change comes back as the next `value`.
 */
import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import type { Asset } from '@velmora/core/media-editor/asset/asset';
import { openHook } from '@velmora/test-kit/apps/open-hook';
import { useState } from 'react';
import { expect, test } from 'vitest';
import { usePictureFieldUploads } from './use-picture-field-uploads';

/**
 * Has just the properties this test needs. `is_multiple` makes a pick add to the value.
 */
const FIELD = { id: 1, type: 'picture', is_multiple: true } as CustomTableField;
const asset = (id: string) => ({ id, type: 'image', name: id, original_url: `/${id}` }) as Asset;

test('two picks that end at the same time are both in the value, and a new file is uploaded first', async () => {
  const { result } = await openHook(() => {
    const [value, setValue] = useState<unknown>([{ url: '/a', crop: 1 }]);
    return { value, ...usePictureFieldUploads(FIELD, value, setValue) };
  });
  // Neither call is awaited, so both begin while the value holds only /a. If each wrote that old
  // value plus its own picture, b or c would be lost.
  void result.current.take({ kind: 'assets', assets: [asset('b')] });
  void result.current.take({ kind: 'assets', assets: [asset('c')] });
  await expect
    .poll(() => result.current.value)
    .toEqual([
      { url: '/a', crop: 1 },
      { url: '/b', name: 'b' },
      { url: '/c', name: 'c' },
    ]);

  const drawing = '<svg xmlns="http://www.w3.org/2000/svg" width="1" height="1"/>';
  await result.current.take({
    kind: 'files',
    files: [new File([drawing], '標誌.svg', { type: 'image/svg+xml' })],
  });
  // The three pictures from before and the drawing, which is therefore at index 3 below.
  await expect.poll(() => result.current.value).toHaveLength(4);
  expect(result.current.value).toMatchObject({
    3: { name: '標誌.svg', url: expect.stringMatching(/^http/) },
  });
  // A finished upload must not stay in the pending list.
  expect([result.current.pending, result.current.error]).toEqual([[], null]);
});
