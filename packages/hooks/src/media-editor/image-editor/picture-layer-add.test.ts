/*
 * Tests how a picture gets onto the canvas of the image editor: from a picked file, from a stored
 * asset or by its address. `openAdding` sets up an editor store and an asset store against a test
 * site, and replaces the picture loader, the alert and the notifier, so that a test can make
 * loading fail and read what was shown. The tests about slow loading start the adding without
 * awaiting it, change the editor, and only then await the result.
 */
import { NO_RESPONSE_WORDS } from '@velmora/core/http/failure-lines';
import { NoResponseError } from '@velmora/core/http/request-failures';
import { assetEndpoints } from '@velmora/core/media-editor/asset/asset-endpoints';
import type { PictureWork } from '@velmora/core/platform/platform-interfaces';
import { recordOtherAction } from '@velmora/core/web/press/at-press';
import { fetchFileUpload } from '@velmora/test-kit/site/fetch-file-upload';
import { openSite } from '@velmora/test-kit/site/open-site';
import { watchConsoleErrors } from '@velmora/test-kit/watch-console-errors';
import { expect, test } from 'vitest';
import { loadAssets } from '../asset/asset-reads';
import { createAssetStore } from '../asset/asset-store';
import { createImageEditorStore } from './image-editor-store';
import { addAssetLayer, addPictureLayer, type PictureAdding, uploadPictureLayer } from './picture-layer-add';

async function openAdding(adding: Partial<PictureAdding> = {}) {
  const { site, http } = await openSite();
  const editor = createImageEditorStore();
  /** The messages in the order in which they were shown. Those in brackets were removed again. */
  const said: string[] = [];
  const work = {
    http,
    assets: createAssetStore({ setCount() {}, withFiles: true }),
    fileUpload: fetchFileUpload,
    pictureWork: { prepareForUpload: async (picture) => picture as File } as PictureWork,
    // `push` returns the new length, so `at` is the index of this message. Ending a message
    // rewrites its entry in place, which keeps the order: 'x' becomes '(x)'. The index holds only
    // while the list is not emptied, so the tests empty it after an upload has settled.
    say(words: string) {
      const at = said.push(words) - 1;
      return () => void (said[at] = `(${words})`);
    },
  };
  return {
    site,
    work,
    said,
    editor: editor.getState,
    adding: {
      editor,
      loadPicture: async () => ({ width: 200, height: 100 }),
      // Alerts go into the same list as the notices, so one comparison also checks their order.
      alert: (words: string) => said.push(words),
      ...adding,
    },
    ...watchConsoleErrors(),
  };
}

const gif = () => new File(['GIF89a'], 'a.gif', { type: 'image/gif' });

test('a picked file becomes a permanent asset and a layer', async () => {
  const { work, adding, said, editor } = await openAdding();
  expect(await uploadPictureLayer(work, adding, gif())).toBe(true);
  // The brackets show that the progress message was removed, which must happen on success as well
  // as on failure.
  expect(said).toEqual(['(圖片上傳中...)', '圖片上傳成功']);
  const [asset] = work.assets.getState().assets;
  expect(asset!.is_permanent).toBe(true);
  expect(editor()).toMatchObject({ toolMode: 'IMAGE', layers: [{ src: asset!.image_url, x: 150, y: 200 }] });
});

test('each failure is reported and does not change the canvas', async () => {
  const { site, work, adding, said, editor, expectError } = await openAdding({
    loadPicture: () => Promise.reject(new Error('broken')),
  });
  // The kind of file is checked before anything else, so there is neither a progress message nor a
  // request to start an upload.
  expect(await uploadPictureLayer(work, adding, new File(['a'], 'a.txt', { type: 'text/plain' }))).toBe(
    false,
  );
  // `splice(0)` returns the messages and empties the list, so the next case starts with none.
  expect(said.splice(0)).toEqual([
    '上傳失敗：選擇的檔案不是有效的圖片，請選擇 JPG、PNG、SVG、PDF 或 AI 檔案。',
  ]);
  expect(site.askedFor(assetEndpoints.startUpload)).toEqual([]);

  // This file is uploaded, and only then fails to load. `addPictureLayer` alerts and rejects, and
  // `uploadPictureLayer` adds its own message.
  expect(await uploadPictureLayer(work, adding, gif())).toBe(false);
  expect(said.splice(0)).toEqual(['(圖片上傳中...)', '載入圖片失敗', '上傳圖片失敗，請重試。']);

  const refusal = { status: 422, body: { message: '這個 PDF 有密碼。' } };
  site.disturb({ path: assetEndpoints.startUpload.path, answer: refusal, times: 1 });
  // The file has no type, so only its name marks it as an SVG source. For such files, the site's
  // reason for refusing is preferred to the general words.
  expect(await uploadPictureLayer(work, adding, new File(['%PDF'], 'a.ai'))).toBe(false);
  expect(said.splice(0)).toEqual(['(圖片上傳中...)', '這個 PDF 有密碼。']);

  const silent = { ...work, fileUpload: { send: () => Promise.reject(new NoResponseError()) } };
  expect(await uploadPictureLayer(silent, adding, gif())).toBe(false);
  expect(said).toEqual(['(圖片上傳中...)', NO_RESPONSE_WORDS]);
  expect(editor().layers).toEqual([]);
  await expectError('Failed to upload image:');
});

test('a temporary asset that is added to a canvas becomes permanent', async () => {
  const { site, work, adding, editor } = await openAdding();
  site.services.assets.make({
    id: 'a',
    ownerId: 'lin',
    name: 'a.gif',
    content: 'GIF89a',
    isPermanent: false,
    createdAt: site.ago(5),
  });
  await loadAssets(work);
  await addAssetLayer(work, adding, work.assets.getState().assets[0]!);
  expect(editor().layers).toHaveLength(1);
  // `addAssetLayer` does not wait until the asset is kept, so the change can arrive after it has
  // resolved.
  await expect.poll(() => work.assets.getState().assets[0]!.is_permanent).toBe(true);
  expect(site.tables.assets.get('a')).toMatchObject({ isPermanent: true });
});

test('a person who has gone on typing a text keeps it selected when a picture arrives', async () => {
  const { adding, editor } = await openAdding();
  const added = addPictureLayer(adding, '/a.png');
  // The press was noted when `addPictureLayer` was called, so this later action makes it count as
  // no longer waiting. The layer is then added without taking over the tool or the selection.
  recordOtherAction();
  editor().addTextLayer();
  const { selectedLayerId, editingTextLayerId } = editor();
  await added;
  expect(editor()).toMatchObject({ toolMode: 'TEXT_EDIT', selectedLayerId, editingTextLayerId });
  expect(editor().layers).toHaveLength(2);

  const awaited: boolean[] = [];
  const broken = {
    ...adding,
    loadPicture: () => Promise.reject(new Error('broken')),
    alert: (_words: string, isAwaited: boolean) => awaited.push(isAwaited),
  };
  const failing = addPictureLayer(broken, '/a.png');
  recordOtherAction();
  await expect(failing).rejects.toThrow('broken');
  expect(awaited).toEqual([false]);
});

test('a picture that loads slowly is only added to the design for which it was picked', async () => {
  const { adding, editor } = await openAdding();
  const { setFile, loadSaved, snapshot } = editor();
  const saved = addPictureLayer(adding, '/a.png');
  // The first save gives a new design its id.
  setFile({ id: 'new' });
  await saved;
  expect(editor().layers).toHaveLength(1);

  const late = addPictureLayer(adding, '/b.png');
  // The design already had the id 'new' when this picture was picked, so 'other' is neither the
  // same id nor a first save.
  setFile({ id: 'other' });
  loadSaved({ ...snapshot(), layers: [] });
  await late;
  expect(editor().layers).toEqual([]);
});
