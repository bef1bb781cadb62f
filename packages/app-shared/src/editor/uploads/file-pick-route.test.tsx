/*
 * Tests how picked files get into the body, from the choice of a picker to the insertion, the
 * upload or the message about a failure. `drawRoute` joins a drawn editor, a hand-driven adapter
 * and the hook under test, so a test decides when a picker or an upload answers. The last two
 * tests open the app around the code instead, to cover the asset dialog and the toast.
 */
import { createMediaUpload } from '@velmora/editor/content-editor/media/media-upload';
import type { PickedEntry } from '@velmora/editor/content-editor/editor-adapter';
import type { Editor } from '@tiptap/core';
import { openApp } from '@velmora/test-kit/apps/open-app';
import { outlineOf } from '@velmora/test-kit/editor/body-outline';
import { createHandAdapter, drawEditor } from '@velmora/test-kit/editor/draw-editor';
import { pasteInto } from '@velmora/test-kit/editor/paste-into';
import { handCalls } from '@velmora/test-kit/hand-calls';
import { useEffect } from 'react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { page } from 'vitest/browser';
import { ContentEditor } from '../content-editor';
import type { AskPicker, PickKind } from './editor-pick';
import { useAssetPickBox } from './use-asset-pick-box';
import { useFilePickRoute, type FilePickRouteOptions } from './use-file-pick-route';

// Vitest calls a function that `beforeEach` returns as a cleanup, and a spy is a function. `void`
// keeps the spy from being returned.
beforeEach(() => void vi.spyOn(console, 'log').mockImplementation(() => {}));
afterEach(() => void vi.restoreAllMocks());

async function drawRoute(pickers: Pick<FilePickRouteOptions, 'pickFiles' | 'askPicker'>) {
  const { editor, adapter, told } = await drawEditor();
  const media = createMediaUpload({
    editor: () => editor,
    adapter: () => adapter,
    tell: (title) => told.push(title),
  });
  const hook = await renderHook((editable = true) => useFilePickRoute({ ...pickers, media, editable }), {
    initialProps: true,
  });
  // `route` is taken from the first render and is not replaced when `setEditable` renders again.
  // It therefore stands for a caller that still holds an older route.
  return { editor, adapter, told, route: hook.result.current, setEditable: hook.rerender };
}

test("a host's own picker is used first; its files are inserted unless it failed or the body has become read-only", async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const [pickFiles, askPicker] = [handCalls<[PickKind], PickedEntry[]>(), vi.fn<AskPicker>()];
  const { editor, told, route, setEditable } = await drawRoute({ pickFiles, askPicker });
  // The three requests are open at the same time, and each is answered on its own below.
  for (const kind of ['picture', 'picture', 'file'] as const) route.open(kind);
  // A picker that fails gives one warning in the console. The person is told nothing, since the
  // only message expected below comes from the second request.
  await pickFiles.at(0).fail();
  // One failed entry must not hold back the others: `a` and `c` are inserted in their order, and
  // the failure is counted as 1 in the message.
  await pickFiles.at(1).answer([
    { kind: 'picture', src: '/a.png' },
    { kind: 'failed', name: 'b.png' },
    { kind: 'picture', src: '/c.png' },
  ]);
  // The body becomes read-only while the third request is still open, so its picture must be
  // dropped when it arrives.
  await setEditable(false);
  await pickFiles.at(2).answer([{ kind: 'picture', src: '/late.png' }]);
  expect(outlineOf(editor, true)).toEqual(['image(/a.png)', 'image(/c.png)', '|']);
  expect([told, warn.mock.calls.length, askPicker.mock.calls.length]).toEqual([
    ['有 1 個檔案沒有上傳成功'],
    1,
    0,
  ]);
});

// Two of the rows have an `image/` type. They must still be uploaded as files, so the type's
// prefix alone does not make a picture.
test.each([
  ['筆記.txt', 'text/plain'],
  ['掃描.tif', 'image/tiff'],
  ['海報.psd', 'image/vnd.adobe.photoshop'],
])('%s from the asset picker is uploaded as a file by the editor', async (name, type) => {
  // The picker gives a plain `Blob` with a name added to it, while the adapter is expected to
  // receive a real `File` with that same name.
  const files = [Object.assign(new Blob(['x'], { type }), { name })];
  const { adapter, route } = await drawRoute({ askPicker: async () => ({ kind: 'files', files }) });
  route.open('file');
  await expect.poll(() => adapter.uploadFile.calls[0]?.args[0]).toBeInstanceOf(File);
  expect(adapter.uploadFile.at(0).args[0].name).toBe(name);
});

test('picked assets are inserted in the order picked, or reported as failures if the page is not ready for them', async () => {
  const beforeAssets = vi.fn(async () => true);
  const asker = Promise.withResolvers<AskPicker>();
  function Screen() {
    const { askPicker, box } = useAssetPickBox({ beforeAssets });
    // The effect has no dependencies and runs after each render, but a promise settles only once,
    // so the first `askPicker` is the one that is kept.
    useEffect(() => asker.resolve(askPicker));
    return box;
  }
  await openApp({ app: Screen, seed: ['assets'] });
  const pick = async (kind: PickKind, names: string[]) => {
    // The answer is not awaited here, because it comes only after the buttons in the dialog are
    // pressed. Awaiting it first would wait forever.
    const answer = (await asker.promise)(kind);
    for (const name of [...names, '加入'])
      await page.getByRole('dialog').getByRole('button', { name }).click();
    return answer;
  };
  // The request is for files, yet the second asset is an image and comes back as a picture. The
  // kind of an entry follows the asset and not the request.
  expect(await pick('file', ['木作報價單', '沙丘'])).toMatchObject({
    entries: [
      {
        kind: 'file',
        file: { name: '木作報價單.pdf', mime: 'application/pdf', url: expect.stringContaining('http') },
      },
      { kind: 'picture', src: expect.stringContaining('http') },
    ],
  });
  // The page now reports that it is not ready. The picked asset is then not lost without a word,
  // but comes back as a failed entry with its name.
  beforeAssets.mockResolvedValue(false);
  expect(await pick('picture', ['沙丘'])).toEqual({
    kind: 'picked',
    entries: [{ kind: 'failed', name: '沙丘.png' }],
  });
});

test("if the host does not show messages itself, a failed upload is reported in the shell's toast", async () => {
  const [adapter, ready] = [createHandAdapter(), Promise.withResolvers<Editor>()];
  // No way to show messages is passed in, so the failure has to appear in the toast of the app
  // around the editor.
  await openApp({ app: <ContentEditor editable adapter={adapter} onReady={ready.resolve} /> });
  pasteInto(await ready.promise, { files: [new File(['x'], 'a.pdf')] });
  await adapter.uploadFile.at(0).fail();
  await expect
    .element(page.getByText('可能是檔案太大，或是網路斷了。請再選一次那幾個檔案。').first())
    .toBeVisible();
});
