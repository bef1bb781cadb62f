/*
 * Drives the editor in a real browser and checks what ends up in the body when uploads, copies and
 * previews arrive late, out of order or not at all. The calls to the drawn editor's adapter are
 * recorded and stay open until the test answers or fails them, so the test decides the order of
 * events between key presses, pastes and answers. The body is then compared as a list of short
 * strings, one for each top-level block, in which `|` is the caret where it is asked for. Messages
 * to the person are collected in `told`.
 */
import type { Editor } from '@tiptap/core';
import { Collaboration } from '@tiptap/extension-collaboration';
import { yUndoPluginKey } from '@tiptap/y-tiptap';
import { AssetUploadRefusal } from '@velmora/core/http/request-failures';
import { awaitsBlocks } from '@velmora/core/web/document/late-blocks';
import { convertHeicToJpeg } from '@velmora/core/web/platform/convert-heic-to-jpeg';
import { insertAtEndOf } from '@velmora/editor/content-editor/insert-at-end';
import { openBookmark } from '@velmora/editor/content-editor/open-bookmark';
import { caretAfter, outlineOf, selectWords } from '@velmora/test-kit/editor/body-outline';
import { drawEditor, EDITOR_SITE } from '@velmora/test-kit/editor/draw-editor';
import { drawWithColleague } from '@velmora/test-kit/editor/draw-with-colleague';
import { pasteInto } from '@velmora/test-kit/editor/paste-into';
import { compose, endComposing } from '@velmora/test-kit/input-method';
import { heicPhoto } from '@velmora/test-kit/picture-files';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import * as Y from 'yjs';

const press = userEvent.keyboard;
const photos = (count: number) =>
  Array.from({ length: count }, (_, at) => new File(['x'], `${at}.png`, { type: 'image/png' }));
/**
 * Matches the address that `finish` answers with: `finish(3)` returns `/3.png`, so `image(3)` in
 * an expected outline is the picture of the fourth upload call.
 */
const image = (name: string | number) => `image(/${name}.png)`;
const marks = () => [...document.querySelectorAll('[data-upload-mark]')].map((mark) => mark.textContent);

beforeEach(() => void vi.spyOn(console, 'log').mockImplementation(() => {}));
afterEach(() => void vi.restoreAllMocks());

/**
 * Adds two helpers to the drawn editor. Both take the index of an upload call, counted from 0 in
 * the order in which the calls were made, not the order in which they end.
 */
async function drawWithUploads(...given: Parameters<typeof drawEditor>) {
  const drawn = await drawEditor(...given);
  const { calls } = drawn.adapter.uploadImage;
  const upload = async (index: number) => {
    // An upload may start some time after the paste, or only when earlier ones have ended.
    // `upload(3)` therefore waits until there are four calls before it reads the one at index 3.
    await expect.poll(() => calls.length).toBeGreaterThan(index);
    return calls[index]!;
  };
  const finish = async (index: number) => (await upload(index)).answer(`/${index}.png`);
  return { ...drawn, calls, upload, finish };
}

test('ten photos are uploaded three at a time and inserted in order, while the person writes elsewhere', async () => {
  const { editor, screen, calls, upload, finish, told } = await drawWithUploads({
    content: '<p>above</p><p>here</p><p>below</p>',
  });
  caretAfter(editor, 'here');
  const input = screen.container.querySelector<HTMLInputElement>('input[accept*=heic]')!;
  await userEvent.upload(input, photos(10));
  (await upload(0)).args[1]!.onProgress!(37);
  // The input has to be empty again, because a browser reports no change when the same file is
  // chosen twice in a row.
  expect([marks(), input.value]).toEqual([['0.png上傳中 37%', '1.png上傳中 0%', '2.png上傳中 0%'], '']);

  caretAfter(editor, 'above');
  await finish(2);
  await finish(1);
  await press('-');
  // Photos 1 and 2 have ended, but photo 0 has not. So nothing is inserted yet, because photo 0
  // must come first, and no fourth upload has started. The key went to the new caret behind
  // "above".
  expect([calls.length, outlineOf(editor)]).toEqual([3, ['above-', 'here', 'below']]);

  // Each digit is typed while the upload with that number ends. The digits must therefore appear
  // in exactly this order behind "above-", while the photos still stand in the order 0 to 9 behind
  // "here".
  for (const index of [0, 5, 4, 3, 6, 8, 7, 9]) await Promise.all([finish(index), press(String(index))]);
  expect(outlineOf(editor, true)).toEqual([
    'above-05436879|',
    'here',
    ...photos(10).map((_, at) => image(at)),
    'below',
  ]);
  expect([calls.map(({ args }) => args[0].name), marks(), told]).toEqual([
    photos(10).map(({ name }) => name),
    [],
    [],
  ]);
});

describe.each([
  [0, 1],
  [1, 0],
])('two screenshots that arrive in the order %i, %i', (first, last) => {
  // The place depends on what the block can hold. A paragraph is split at the caret, so "ab" with
  // the caret behind "a" becomes "a", the photos and "b". A list item takes the photos inside it.
  // For a code block or a table they go behind the whole block. The typed x shows that the caret
  // ends up behind both photos.
  test.each([
    ['<p>ab</p><p>c</p>', 'b', ['ab', image(0), image(1), 'x|', 'c']],
    ['<p>ab</p>', 'a', ['a', image(0), image(1), 'x|b']],
    ['<ul><li>a</li><li>b</li></ul>', 'a', [`ul(a, ${image(0)}, ${image(1)}, x|; b)`, '']],
    ['<pre>ab</pre><hr>', 'a', ['codeBlock(ab)', image(0), image(1), 'x|', 'horizontalRule', '']],
    ['<table><tr><td>a</td><td>b</td></tr></table>', 'a', ['table(row(a; b))', image(0), image(1), 'x|']],
  ])(
    'are both kept in %s in the order of the presses, even after the next key',
    async (content, word, expected) => {
      const { editor, screen, finish } = await drawWithUploads({ content });
      caretAfter(editor, word);
      // The files are chosen one by one, so these are two separate insertions at the same caret.
      // Nothing but the order of the presses says which photo comes first.
      for (const file of photos(2)) await userEvent.upload(screen.container.querySelector('input')!, file);
      await finish(first);
      await finish(last);
      await press('x');
      expect(outlineOf(editor, true)).toEqual(expected);
    },
  );
});

test('a photo that arrives late disturbs neither the sentence being written, nor a selection or the focus', async () => {
  const { editor, finish } = await drawWithUploads({ content: '<p>az</p>' }, (body) => (
    <>
      <input aria-label="標題" />
      {body}
    </>
  ));
  caretAfter(editor, 'a');
  pasteInto(editor, { files: photos(3) });
  await press('b');
  // The text was "az" with the caret behind "a" at the paste, and "b" was typed since. The photo
  // goes between "ab" and "z" and leaves the caret in front of it, so the next key still makes
  // "abc".
  await finish(0);
  await press('c');
  selectWords(editor, 'abc');
  await finish(1);
  expect(getSelection()?.toString()).toBe('abc');
  await page.getByLabelText('標題').click();
  await finish(2);
  // The focus is in the title field when the last photo arrives. If the insertion took the focus,
  // this letter would land in the body.
  await press('t');
  await expect.element(page.getByLabelText('標題')).toHaveValue('t');
  expect(outlineOf(editor)).toEqual(['abc', image(0), image(1), image(2), 'z']);
});

test('a selection of blocks does not include a photo that is inserted after it', async () => {
  const { editor, finish } = await drawWithUploads({ content: '<p>a</p><p>b</p>' });
  caretAfter(editor, 'a');
  pasteInto(editor, { files: photos(1) });
  // Selects backwards from the place where the photo will appear. If the selection grew with the
  // insertion, the Delete below would remove the photo together with "a".
  await press('{Shift>}{ArrowUp}{/Shift}');
  await finish(0);
  await press('{Delete}');
  expect(outlineOf(editor)).toEqual([image(0), 'b']);
});

test('a composition is disturbed neither by the progress nor by the photo', async () => {
  const { editor, upload, finish } = await drawWithUploads({ content: '<p>az</p>' });
  caretAfter(editor, 'a');
  pasteInto(editor, { files: photos(1) });
  // The input method replaces its own unfinished text at each step, from ㄔ to 茶. Progress and
  // photo arrive between these steps, and the outcome must hold 茶 exactly once, with no leftover
  // of an earlier step.
  await compose('ㄔ');
  (await upload(0)).args[1]!.onProgress!(50);
  await compose('ㄔㄚ');
  await finish(0);
  await compose('ㄔㄚˊ');
  await endComposing('茶');
  await expect.poll(() => outlineOf(editor, true)).toEqual(['a茶|', image(0), 'z']);
});

test('pasted photos stay above the captions that are typed while they are uploaded', async () => {
  const { editor, upload, finish } = await drawWithUploads({ content: '<p>z</p>' });
  for (const index of [0, 1]) {
    pasteInto(editor, { files: photos(1) });
    await upload(index);
    await compose('ㄔ');
    await compose('ㄔㄚˊ');
    await endComposing('茶');
    await press(`${index}{Enter}`);
  }
  pasteInto(editor, { files: photos(1) });
  await upload(2);
  await compose('ㄔ');
  // All three photos end while the third caption is still being composed, the last one first. Each
  // must still land above its own caption: photo 0 above 茶0, photo 1 above 茶1 and photo 2 above
  // the unfinished one.
  for (const index of [2, 0, 1]) await finish(index);
  await compose('ㄔㄚˊ');
  await endComposing('茶');
  await expect
    .poll(() => outlineOf(editor, true))
    .toEqual([image(0), '茶0', image(1), '茶1', image(2), '茶|z']);
});

test('only the first uploaded file replaces the selected block, and failures are reported at the end', async () => {
  const { editor, upload, finish, adapter, told } = await drawWithUploads({
    content: '<img src="/old.png"><p>a</p>',
  });
  editor.commands.setNodeSelection(0);
  pasteInto(editor, { files: [...photos(5), new File(['x'], '報價.pdf')] });
  // The first file fails, so the selected old picture has to be replaced by photo 1, the first
  // that succeeds. Photo 4 must then be added behind it and not replace anything.
  await (await upload(0)).fail();
  await finish(1);
  await (await upload(2)).fail(new AssetUploadRefusal('空間不足。'));
  await (await upload(3)).fail(new AssetUploadRefusal('空間不足。'));
  await finish(4);
  // Three photos have failed by now, but the PDF is still open. Messages wait until the whole
  // paste has ended.
  expect(told).toEqual([]);
  await adapter.uploadFile
    .at(0)
    .answer({ url: `${EDITOR_SITE}/storage/2/a.pdf`, name: '報價.pdf', size: null, mime: null });
  expect(outlineOf(editor, true)).toEqual([image(1), image(4), 'fileBlock(/storage/2/a.pdf)', '|', 'a']);
  expect(editor.state.doc.child(2).attrs).toMatchObject({ name: '報價.pdf', size: '' });
  // Three failures give two messages: failures without a reason are counted, and a refusal shows
  // its own reason, once even if two files were refused for it.
  expect(told).toEqual(['有 1 個檔案沒有上傳成功', '空間不足。']);
});

test('a HEIC photo is uploaded as a JPEG, and its placeholder is not part of the undo history', async () => {
  const { editor, upload } = await drawWithUploads();
  await press('a');
  const photo = await heicPhoto();
  // Loads the decoder, because this takes longer than the test waits if the computer is busy.
  await convertHeicToJpeg(await heicPhoto());
  // The clipboard also holds the file name as text. It must not be inserted next to the photo.
  pasteInto(editor, { files: [photo], text: photo.name });
  expect((await upload(0)).args[0].type).toBe('image/jpeg');
  // If the placeholder were a step in the history, this undo would remove it and leave the "a".
  // Instead the "a" is gone and one placeholder is left.
  await press('{Control>}z{/Control}');
  expect([outlineOf(editor), marks().length]).toEqual([[''], 1]);
});

test('closing the editor stops its uploads, starts no more and reports nothing', async () => {
  const { editor, screen, calls, upload, finish, told } = await drawWithUploads();
  // Four photos are one more than can be uploaded at once, so the fourth is still waiting when the
  // editor is closed. The call count of 3 at the end shows that it never starts, although all the
  // others have ended.
  pasteInto(editor, { files: photos(4) });
  const [, watch] = (await upload(2)).args;
  await screen.unmount();
  expect(watch!.signal!.aborted).toBe(true);
  watch!.onProgress!(90);
  await finish(0);
  for (const call of calls.slice(1)) await call.fail();
  expect([calls.length, told]).toEqual([3, []]);
});

test('a placeholder keeps its place in the text while a colleague changes the text around it', async () => {
  const [ours, theirs] = [new Y.Doc(), new Y.Doc()];
  const live = (document: Y.Doc) => ({
    docMode: 'collab' as const,
    extraExtensions: [Collaboration.configure({ document })],
  });
  const colleague = (await drawEditor(live(theirs))).editor;
  const { editor, finish } = await drawWithUploads(live(ours));
  // Passes changes in one direction only, and only when called. Yjs skips what `ours` already has,
  // so sending the whole state again is harmless.
  const receive = () => Y.applyUpdate(ours, Y.encodeStateAsUpdate(theirs));
  const write = (other: Editor, after: string, words: string) => {
    caretAfter(other, after);
    other.commands.insertContent(words);
  };
  colleague.commands.setContent('<p>top</p><ul><li>one</li><li>left right</li></ul><p>end</p>');
  receive();
  caretAfter(editor, 'left');
  pasteInto(editor, { files: photos(1) });

  // The first two changes come before the placeholder in the document: a new paragraph, and two
  // letters in the same list item. A stored number for the position would now point to the wrong
  // place. The photo must still stand between "left", now "leXXft", and " right".
  write(colleague, 'top', '<p>new line</p>');
  write(colleague, 'le', 'XX');
  write(colleague, 'end', '!');
  receive();
  write(colleague, 'right', 'YY');
  receive();
  await finish(0);
  expect(outlineOf(editor, true)).toEqual([
    'top',
    'new line',
    `ul(one; leXXft, ${image(0)}, | rightYY)`,
    'end!',
  ]);
});

test('a bookmark is inserted where it was asked for, with the address that the site returns', async () => {
  const { editor, adapter } = await drawEditor({ content: '<p>a</p><p>b</p>' });
  const { fetchBookmarkPreview: previews } = adapter;
  const warn = vi.fn();
  // Waits only until the address has been given, not until the bookmark is there, because
  // `openBookmark` goes on until the test answers the preview.
  const ask = async (typed: string | null) => {
    const asked = Promise.resolve(typed);
    void openBookmark(editor, adapter, warn, () => asked);
    await asked;
  };
  caretAfter(editor, 'a');
  await ask(null);
  await ask('lost.example');
  await previews.at(0).fail();
  await ask('tea.example');
  // The selection moves to "b" while the preview is loading. The bookmark must still go behind
  // "a", and "c" must replace the selected "b".
  selectWords(editor, 'b');
  await previews.at(1).answer({ url: 'https://www.tea.example/', title: '茶' });
  await press('c');
  expect(outlineOf(editor)).toEqual(['a', 'bookmark(https://www.tea.example/)', 'c']);
  expect(previews.calls.map(({ args }) => args[0])).toEqual(['https://lost.example', 'https://tea.example']);
  expect(warn.mock.calls).toEqual([['無法讀取這個連結', '請確認網址是否正確，或稍後再試一次。']]);
});

test('pasted pictures and files from other sites are copied to the site, each once', async () => {
  const { editor, adapter, upload, finish, told } = await drawWithUploads();
  const { importImageFromUrl: pictures, importFileFromUrl: files } = adapter;
  const [near, far] = ['http://127.0.0.1:2/a.png', 'http://127.0.0.1:2/b.png'];
  const links = `<p><a href="https://b.example/a.pdf">https://b.example/a.pdf</a> <a href="https://b.example/page">網頁</a></p>`;
  pasteInto(editor, { html: `<img src="${near}"><p>x</p>` });
  await expect.poll(() => pictures.calls.length).toBe(1);
  // Mixes the cases: an address that is being copied already, a new one, a picture held in the
  // address itself, one of the site's own, and two links. Only the new address adds a copy call,
  // and the embedded picture is uploaded as a file.
  pasteInto(editor, {
    html: `<img src="${near}"><img src="${far}"><img src="data:image/png;base64,AAAA"><img src="/own.png">${links}`,
  });
  await expect.poll(() => pictures.calls.length).toBe(2);
  await pictures.at(0).answer(`${EDITOR_SITE}/storage/1/a.png`);
  await pictures.at(1).fail();
  expect((await upload(0)).args[0].name).toBe('pasted.png');
  await finish(0);
  await files.at(0).answer({ url: `${EDITOR_SITE}/storage/3/a.pdf` });

  const copy = image('storage/1/a');
  // The one copy of `near` is used in both places, and `far`, whose copy failed, keeps its old
  // address without a message. The last block holds the links and is checked by their addresses
  // below.
  expect(outlineOf(editor).slice(0, -1)).toEqual([copy, 'x', copy, `image(${far})`, image(0), image('own')]);
  expect([...editor.view.dom.querySelectorAll('a')].map((link) => link.getAttribute('href'))).toEqual([
    '/storage/3/a.pdf',
    'https://b.example/page',
  ]);
  expect([pictures.calls.length, files.calls.length, told]).toEqual([2, 1, []]);
});

test('pictures of an import and of a bookmark are shown from the site once it has copied them', async () => {
  const { editor, adapter } = await drawEditor();
  const { importImageFromUrl: pictures, fetchBookmarkPreview: previews } = adapter;
  // Cuts each address to 30 characters. A stranger's address has 24 and stays whole, while that of
  // a copy ends before its file extension.
  const drawn = () => [...editor.view.dom.querySelectorAll('img')].map(({ src }) => src.slice(0, 30));
  const stranger = 'http://127.0.0.1:2';
  insertAtEndOf(editor, `![a](${stranger}/a.png)\n\nb`, 'markdown');
  await expect.poll(() => pictures.calls.map(({ args }) => args[0])).toEqual([`${stranger}/a.png`]);
  expect(drawn()).toEqual([`${stranger}/a.png`]);
  await pictures.at(0).answer('/storage/1/a.png');
  await expect.poll(drawn).toEqual([`${EDITOR_SITE}/storage/1/a`]);

  void openBookmark(editor, adapter, vi.fn(), async () => 'tea.example');
  await expect.poll(() => previews.calls).toHaveLength(1);
  await previews.at(0).answer({ url: 'https://tea.example/', title: '茶', image: `${stranger}/b.png` });
  await expect.poll(() => pictures.calls).toHaveLength(2);
  await pictures.at(1).answer('/storage/2/b.png');
  await expect.poll(drawn).toEqual([`${EDITOR_SITE}/storage/1/a`, `${EDITOR_SITE}/storage/2/b`]);
});

test('in a live body, one undo takes back a paste, but not the words typed just before it', async () => {
  const { editor, adapter } = await drawWithColleague('<p></p>');
  await press('ab');
  pasteInto(editor, { html: '<p>c</p><img src="http://127.0.0.1:2/a.png"><p>d</p>' });
  await expect.poll(() => adapter.importImageFromUrl.calls.length).toBe(1);
  // As if the site had needed long for the copy.
  yUndoPluginKey.getState(editor.state)!.undoManager.stopCapturing();
  await adapter.importImageFromUrl.at(0).answer('/copy.png');
  // The first pasted paragraph joins the typed one, so "ab" and "c" become "abc". The undo must
  // separate them again, and must take back the new picture address in the same step, although
  // that came much later.
  const pasted = ['abc', image('copy'), 'd'];
  await expect.poll(() => outlineOf(editor)).toEqual(pasted);
  await press('{Control>}z{/Control}');
  expect(outlineOf(editor)).toEqual(['ab']);
  await press('{Control>}y{/Control}');
  expect(outlineOf(editor)).toEqual(pasted);
});

test('a picture that a later paste has already copied is not copied again', async () => {
  const { editor, adapter } = await drawEditor();
  const { importImageFromUrl: pictures } = adapter;
  pasteInto(editor, {
    html: '<img src="http://127.0.0.1:2/a.png"><img src="http://127.0.0.1:2/b.png"><p>c</p>',
  });
  pasteInto(editor, { text: 'd' });
  await expect.poll(() => pictures.calls.length).toBe(2);
  // The answers come in reverse order, and each must reach its own picture. Two calls in all mean
  // one for each picture, although a second paste came while they were open.
  await pictures.at(1).answer('/b.png');
  await pictures.at(0).answer('/a.png');
  expect([outlineOf(editor), pictures.calls.length]).toEqual([[image('a'), image('b'), 'cd'], 2]);
});

test('the editor awaits the pictures of a paste, but not those that an earlier paste could not copy', async () => {
  const { editor, adapter } = await drawEditor();
  const { importImageFromUrl: pictures } = adapter;
  const isAwaiting = () => awaitsBlocks(document);
  pasteInto(editor, { html: '<img src="http://127.0.0.1:2/a.png"><p>b</p>' });
  await expect.poll(isAwaiting).toBe(true);
  await pictures.at(0).fail();
  await expect.poll(isAwaiting).toBe(false);
  pasteInto(editor, { text: 'c' });
  // The later paste tries the failed picture again, and that call is still open here. The editor
  // must not count as awaiting it, or a picture that can never be copied would hold up whoever
  // waits.
  await expect.poll(() => pictures.calls.length).toBe(2);
  expect(isAwaiting()).toBe(false);
});

test('a picture that cannot be loaded is replaced by the file in the clipboard or removed, unless a colleague has inserted it', async () => {
  const { editor, calls, finish, told } = await drawWithUploads({
    content: '<img src="cid:theirs"><p>a</p>',
  });
  caretAfter(editor, 'a');
  pasteInto(editor, { text: 'b' });
  // Two pictures without a loadable address share one file. One is replaced by the file, the other
  // is removed and reported. `cid:theirs` was not pasted here, so it stays.
  pasteInto(editor, { html: '<img src="cid:one"><img src="cid:two"><p>c</p>', files: photos(1) });
  await finish(0);
  expect(outlineOf(editor)).toEqual(['image(cid:theirs)', 'ab', image(0), 'c']);
  expect([calls.length, told]).toEqual([1, ['有 1 張圖片無法複製過來']]);
});

test('a picture that the site cannot load, such as one in a mail, is replaced by the file in the clipboard', async () => {
  const { editor, adapter, calls, finish } = await drawWithUploads();
  const refuse = async (at: number) => {
    // Expects the exact number of calls, so an extra copy attempt fails the test too.
    await expect.poll(() => adapter.importImageFromUrl.calls.length).toBe(at + 1);
    await adapter.importImageFromUrl.at(at).fail();
  };
  const older = 'http://127.0.0.1:2/a.png';
  pasteInto(editor, { html: `<img src="${older}"><p>x</p>` });
  await refuse(0);
  pasteInto(editor, { html: '<img src="http://127.0.0.1:2/b.png">', files: photos(1) });
  // The older picture is tried again, but is not in the clipboard.
  await refuse(1);
  await refuse(2);
  await finish(0);
  expect(outlineOf(editor).slice(0, 3)).toEqual([`image(${older})`, 'x', image(0)]);
  expect(calls.length).toBe(1);

  pasteInto(editor, { html: `<img src="${older}">`, files: photos(1) });
  // The address now stands in two places but is asked for only once. When it is refused, the
  // uploaded file replaces both, the older picture at the top included.
  await refuse(3);
  await finish(1);
  expect(outlineOf(editor).slice(0, 4)).toEqual([image(1), 'x', image(0), image(1)]);
});
