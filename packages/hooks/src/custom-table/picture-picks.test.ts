/*
 * Checks how choices of pictures that overlap in time share one limit, and how refusals and
 * failures reach both the returned outcome and the state. Uploads stay pending until a test
 * answers them through `upload.at`, in an order of its own. `take` starts a choice, and `settled`
 * must be awaited before the uploads of that choice can be looked at.
 */
import type { Asset } from '@velmora/core/media-editor/asset/asset';
import { handCalls } from '@velmora/test-kit/hand-calls';
import { watchConsoleErrors } from '@velmora/test-kit/watch-console-errors';
import { expect, test } from 'vitest';
import type { PickedUploadsParts } from '../media-editor/asset/picked-uploads';
import { createPicturePicks } from './picture-picks';

const fileOf = (name: string) => new File(['x'], name, { type: name.endsWith('.png') ? 'image/png' : '' });
const assetOf = (id: string) =>
  ({
    id,
    type: 'image',
    name: `${id}.png`,
    original_url: `https://a.example/${id}`,
    thumb_url: `https://a.example/t/${id}`,
  }) as Asset;

function openField(held: number) {
  const upload = handCalls<[File], Asset>();
  const parts: PickedUploadsParts = {
    check: async (file) => ({ kind: 'attached', file, isImage: true }),
    upload: (file) => upload(file),
    previewOf: async () => '',
  };
  const picks = createPicturePicks();
  const take = (is_multiple: boolean, ...names: string[]) =>
    picks.take(parts, { is_multiple }, { kind: 'files', files: names.map(fileOf) }, () => held);
  return { upload, parts, picks, take };
}

/**
 * A timer runs after the pending promise callbacks, so by then the files have been checked and
 * their uploads requested.
 */
const settled = () => new Promise((resolve) => setTimeout(resolve));

test('pictures that are still uploading count towards the limit, and each choice returns its own in order', async () => {
  const { upload, picks, take } = openField(17);
  const first = take(true, 'a.png', 'b.png');
  await settled();
  const second = take(true, 'c.png', 'd.png');
  await settled();
  // 17 held pictures and 2 that are uploading leave room for 1 more of 20, so `d.png` is left out.
  expect(picks.getState().picks.map(({ items }) => items.length)).toEqual([2, 1]);

  await upload.at(2).answer(assetOf('c'));
  expect(await second).toEqual({
    pictures: [{ url: 'https://a.example/c', name: 'c.png' }],
    error: '最多 20 張圖片',
  });
  await upload.at(1).answer(assetOf('b'));
  await upload.at(0).answer(assetOf('a'));
  // The uploads were answered in reverse, but the pictures keep the order of the choice.
  expect((await first).pictures.map(({ name }) => name)).toEqual(['a.png', 'b.png']);
  // The first choice ends last and has no error of its own, so the message of the second one
  // stays.
  expect(picks.getState()).toMatchObject({ picks: [], error: '最多 20 張圖片' });
});

test('files that the field does not accept are left out with a message, until the next choice', async () => {
  const { upload, parts, picks, take } = openField(1);
  const { expectError } = watchConsoleErrors();
  const failing = take(true, 'a.png', '合約.pdf', 'b.png');
  await settled();
  expect(upload.calls.map(({ args: [file] }) => file.name)).toEqual(['a.png', 'b.png']);
  expect(picks.getState().picks[0]?.items).toHaveLength(2);
  await upload.at(0).fail();
  await upload.at(1).answer(assetOf('b'));
  // The failure of an item goes before the general error of the uploads, so the message names
  // `a.png` and not the file that was left out.
  expect(await failing).toMatchObject({
    pictures: [{ name: 'b.png' }],
    error: '「a.png」上傳失敗，請再試一次',
  });
  await expectError('A picked file could not upload');

  const answer = { kind: 'assets' as const, assets: [assetOf('x')] };
  // A field for a single picture counts none as held, so the 1 that it has does not block the new
  // one.
  const { pictures, error } = await picks.take(parts, { is_multiple: false }, answer, () => 1);
  expect(pictures).toEqual([
    { url: 'https://a.example/x', thumbUrl: 'https://a.example/t/x', name: 'x.png' },
  ]);
  expect([error, picks.getState().error]).toEqual([null, null]);
});
