/*
 * Runs the tool panel of the image editor in a real browser, with a small host component in place
 * of the full editor. `openEditor` builds a store and the hooks for design files, hands them to
 * the panel through `EditorContext`, and returns them, so that a test can press buttons and then
 * read the state. The tests use the seeded designs and pictures by name, and make the site fail,
 * lose a response or wait where a case needs it. They cover switching between designs, undo,
 * versions and adding pictures.
 */
import { assetEndpoints } from '@velmora/core/media-editor/asset/asset-endpoints';
import { editFileEndpoints } from '@velmora/core/media-editor/image-editor/edit-file-endpoints';
import { clearImageEditorDraft } from '@velmora/core/media-editor/image-editor-draft';
import { createBrowserLocalMemory } from '@velmora/core/web/platform/browser-local-memory';
import { useMediaEditor } from '@velmora/hooks/media-editor/frame/media-editor-context';
import { createImageEditorStore } from '@velmora/hooks/media-editor/image-editor/image-editor-store';
import { useEditFiles } from '@velmora/hooks/media-editor/image-editor/use-edit-file-persistence';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { expectBriefly } from '@velmora/test-kit/expect-briefly';
import { textLayer } from '@velmora/test-kit/media-editor/image-layers';
import { openMediaEditorPart } from '@velmora/test-kit/media-editor/open-media-editor-part';
import { stopTime } from '@velmora/test-kit/pass-time';
import { useState } from 'react';
import { expect, onTestFinished, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { type Editor, EditorContext } from './editor-context';
import { ToolPanel } from './tool-panel/tool-panel';
import { useEditorShortcuts } from './tool-panel/use-editor-shortcuts';

/**
 * `exact` holds for a string name, which must then match the whole label. A pattern such as
 * `/返回此版本/` still matches a part of it.
 */
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
const panel = page.getByRole('dialog', { name: '設計檔案' });
const selector = page.getByRole('dialog', { name: '選擇圖片' });
const designs = page.getByTestId('design-row');
const designOf = (name: string) => designs.filter({ hasText: name });

/** Matches only this request, because others have the same path. */
const only = ({ method, path }: { method: string; path: string }) => ({ method, path });

/**
 * Mounts the panel and returns only once the store is initialized. `state` is a getter and not a
 * snapshot, so each call in a test sees the current layers and design.
 */
async function openEditor() {
  let editor!: Editor;
  // The panel calls `keep.makePermanent` through this object at the time of the press. A test can
  // therefore replace the function after rendering.
  const keep = { makePermanent: async () => true };

  function Host() {
    const { notify } = useMediaEditor().stores;
    // The initializer runs once per mount, so a new render of the host keeps the same store and
    // its layers.
    const [store] = useState(() => createImageEditorStore());
    const files = useEditFiles(store, notify);
    useEditorShortcuts({
      undo: () => void files.history.getState().undo(),
      redo: () => void files.history.getState().redo(),
      remove: store.getState().removeSelectedByKey,
    });
    // Assigning during the render brings the results of the hooks out of React. The poll below can
    // rely on it, because the host has rendered before `openMediaEditorPart` is used any further.
    editor = { store, ...files };
    return (
      <EditorContext value={editor}>
        <div className="relative isolate h-full">
          <ToolPanel
            onDesignInWorkspace={() => {}}
            onMakePermanent={() => keep.makePermanent()}
            drawPicture={async () => document.createElement('canvas').toDataURL()}
          />
          <p className="text-right">旁邊的字</p>
        </div>
      </EditorContext>
    );
  }

  // This is registered first, so that it runs last, after the editor was unmounted and has saved its draft.
  onTestFinished(() => clearImageEditorDraft(createBrowserLocalMemory()));
  const opened = await openMediaEditorPart(<Host />, {
    tab: 'editor',
    seed: ['assets', 'mediaEditor', 'designs'],
  });
  await expect.poll(() => editor.store.getState().isInitialized).toBe(true);
  return { ...opened, editor, state: editor.store.getState, keep };
}

test('designs can be opened without losing work, created, shared and deleted', async () => {
  const { site, state, asked, expectError } = await openEditor();
  await button('設計檔案').click();
  // The row has other buttons too, such as 權限 and 刪除設計, so the one that opens the design is found
  // by the name of the design.
  await designOf('海邊市集')
    .getByRole('button', { name: /海邊市集/ })
    .click();
  await expect.poll(() => state().currentFileId).toBe('design-market');
  await expectAccessible();

  // The change is made just before another design is opened, so it must be saved first.
  state().addLayer(textLayer({ id: 'new' }));
  await designOf('山上的早晨').getByRole('button', { name: /山上/ }).click();
  await expect.poll(() => state().currentFileId).toBe('design-mountains');
  // There is no polling here: once the other design is the current one, the version with the new
  // layer must already be stored.
  expect(await site.tables.designVersions.where({ designId: 'design-market' })).toHaveLength(3);

  // The site cannot save the change, and the person decides to stay.
  const mend = await site.disturb({ ...only(editFileEndpoints.update), answer: { status: 503 } });
  state().addLayer(textLayer({ id: 'newer' }));
  await designOf('海邊市集').getByRole('button', { name: /海邊/ }).click();
  await expect.poll(() => asked).toHaveLength(1);
  // `false` means staying, so the design must not be switched and the unsaved layer must not be
  // dropped.
  asked[0]!.answer(false);
  await expectError('Failed to save to server:');
  // The button is enabled again when the attempt is over. Checking the state before that could
  // pass too early.
  await expect.element(designOf('海邊市集').getByRole('button', { name: /海邊/ })).toBeEnabled();
  expect(state()).toMatchObject({ currentFileId: 'design-mountains' });
  expect(state().layers.at(-1)!.id).toBe('newer');
  // This disturbance was set up without `times`, so it is ended by hand before the next case.
  await mend();

  // The id is filled in, so that only the reading of this one design fails.
  const market = editFileEndpoints.read.path.replace(':id', 'design-market');
  await site.disturb({ method: 'GET', path: market, answer: { status: 500 }, times: 1 });
  await designOf('海邊市集').getByRole('button', { name: /海邊/ }).click();
  await expectError('Failed to switch design:');
  expect(state().currentFileId).toBe('design-mountains');

  // The keyboard is used, because the window is below its dialogs and closes at the first press in one of them.
  await button('建立新的設計').click();
  const dialog = page.getByRole('dialog', { name: '建立新的設計' });
  await expect.element(panel).toBeVisible();
  // A name of two spaces must not create a design. The spaces stay in the box, and 春茶 is typed
  // after them.
  await userEvent.keyboard('  {Enter}');
  await expect.element(dialog.getByRole('button', { name: '建立設計' })).toBeDisabled();
  await userEvent.keyboard('春茶{Enter}');
  await expect.element(dialog).not.toBeInTheDocument();
  await expect
    .element(designOf('春茶').getByRole('button', { name: /春茶/ }))
    .toHaveAttribute('aria-current');

  // Any press in the permission window counts as one outside the panel, so both are gone after
  // saving.
  await designOf('海邊市集').hover();
  await designOf('海邊市集').getByRole('button', { name: '權限' }).click();
  await page.getByTestId('permission-window-save').click();
  await expect.element(page.getByTestId('media-permission-window')).not.toBeInTheDocument();
  await expect.element(panel).not.toBeInTheDocument();
  // The next step depends on this focus, because it opens the panel again with Enter alone.
  await expect.element(button('設計檔案')).toHaveFocus();

  // The site has deleted the design, but the response is lost.
  await userEvent.keyboard('{Enter}');
  await site.disturb({ ...only(editFileEndpoints.delete), loseResponse: true, times: 1 });
  await designOf('春茶').hover();
  await designOf('春茶').getByRole('button', { name: '刪除設計' }).click();
  // The name was typed after two spaces, so the pattern accepts white space before it.
  await expect.element(page.getByRole('alertdialog')).toHaveTextContent(/確定要刪除設計「\s*春茶」嗎？/);
  await userEvent.keyboard('{Tab}{Enter}');
  await expect.element(page.getByRole('alertdialog')).not.toBeInTheDocument();
  // The deleted design was the open one, so no design is current now.
  expect(state().currentFileId).toBeNull();
  await expect.element(button('設計檔案')).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  // The list must be there first. Otherwise the next check would also pass on a list that is still
  // empty.
  await expect.element(designs.first()).toBeVisible();
  await expect.element(designOf('春茶')).not.toBeInTheDocument();
});

test('an undo takes back one press, however quickly the next one followed', async () => {
  const { state } = await openEditor();
  const words = () => state().layers.filter(({ type }) => type === 'TEXT').length;
  const before = words();
  stopTime();
  // The clock stands still, so both presses have the same time. Two texts are added, and one undo
  // must leave `before + 1`, not `before`.
  await button('新增文字').dblClick();
  expect(words()).toBe(before + 2);
  await userEvent.keyboard('{Control>}z{/Control}');
  await expect.poll(words).toBe(before + 1);
});

test('undo and choosing a version restore the design', async () => {
  const { state, keep, saved } = await openEditor();
  const words = () => JSON.stringify(state().layers);
  await button('設計檔案').click();
  await designOf('海邊市集')
    .getByRole('button', { name: /海邊市集/ })
    .click();
  // 本週六 occurs in the newest content but not in the version chosen below, so its presence tells
  // which of the two is on the canvas.
  await expect.poll(words).toContain('本週六');

  await page.getByRole('tab', { name: '版本歷史' }).click();
  await expect.element(button('重做')).toBeDisabled();
  await button(/返回此版本/).click();
  await expect.poll(words).not.toContain('本週六');
  // Waits until the return to the version is over before 重做 is pressed.
  await expect.element(button(/返回此版本/)).toBeEnabled();
  await button('重做').click();
  await expect.poll(words).toContain('本週六');
  // The window is not modal, so the keys still work on the canvas.
  await userEvent.keyboard('{Control>}z{/Control}');
  await expect.poll(words).not.toContain('本週六');

  await page.getByText('旁邊的字').click();
  await expect.element(panel).not.toBeInTheDocument();
  // The panel is opened again to show that it remembers the tab that was chosen last.
  await button('設計檔案').click();
  await expect.element(page.getByRole('tab', { name: '版本歷史' })).toHaveAttribute('aria-selected', 'true');
  await page.getByRole('tab', { name: '設計' }).click();

  // The saving stays pending until `end` is called, which leaves time to see the busy label. `end`
  // becomes the real `resolve` only when 永久保存 is pressed.
  let end = (_isKept: boolean) => {};
  keep.makePermanent = () => new Promise((resolve) => (end = resolve));
  await button('永久保存').click();
  await expect.element(button('保存中...')).toBeDisabled();
  await expectBriefly(button('已永久保存'), async () => end(true));

  await button('下載').click();
  await expect.element(panel).not.toBeInTheDocument();
  // The dialog has its own 下載 button, so the search is limited to the dialog.
  await page.getByRole('dialog', { name: '下載選項' }).getByRole('button', { name: '下載' }).click();
  await expect.poll(() => saved).toMatchObject([{ name: 'image-edit.png' }]);
});

test('a picture from 資源, or a new one, is added to the canvas', async () => {
  const { site, state, stores } = await openEditor();
  const tiles = selector.getByTestId('picture-tile');
  const countInSidebar = () => stores.frame.getState().counts.asset!;
  const countBefore = countInSidebar();
  const beside = page.getByText('旁邊的字');
  // The list is held back, so that the press beside the selector happens while it is still
  // loading. The selector must survive that press, since its tiles are expected afterwards.
  const held = await site.hold(assetEndpoints.list);
  await button('新增圖片').click();
  await held.arrived();
  await beside.click();
  await held.release();
  await expect.element(tiles.nth(5)).toBeVisible();
  expect(stores.assets.getState().assets.every(({ type }) => type === 'image')).toBe(true);
  // The selector loads images only, and this shorter list must not change the count of all assets
  // in the sidebar.
  expect(countInSidebar()).toBe(countBefore);
  // Registered before the resize, so the size of the window is restored even if a check fails.
  onTestFinished(() => page.viewport(1280, 800));
  await page.viewport(1280, 320);
  const boxOf = async (at: number) => (await tiles.nth(at).findElement()).getBoundingClientRect();
  // Even in a window 320 pixels high, the rows must not overlap: the sixth tile starts below the
  // end of the third.
  expect((await boxOf(5)).top).toBeGreaterThan((await boxOf(2)).bottom);
  await page.viewport(1280, 800);
  await expectAccessible();
  await beside.click();
  await expect.element(selector).not.toBeInTheDocument();
  await button('新增圖片').click();
  await expect.element(selector).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(selector).not.toBeInTheDocument();

  await button('新增圖片').click();
  await tiles.getByRole('img', { name: '清晨的山' }).dblClick();
  await expect.element(selector).not.toBeInTheDocument();
  // Matching against an array also checks its length, so the double click has added exactly one
  // layer.
  expect(state().layers).toMatchObject([{ type: 'IMAGE' }]);

  await button('新增圖片').click();
  // This picture has a `viewBox` but no width or height. It is expected on the canvas at 500 × 500
  // with scale 1.
  const svg = new File(['<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 40 20"/>'], 'a.svg', {
    type: 'image/svg+xml',
  });
  await userEvent.upload(selector.getByTestId('picture-chooser'), svg);
  await expect.element(selector).not.toBeInTheDocument();
  expect(state().layers[1]).toMatchObject({
    ...{ width: 500, height: 500, scale: 1 },
    src: expect.stringMatching(/\.svg$/),
  });
  // A new picture also becomes an asset, so the count goes up by one. Choosing an existing picture
  // added none.
  await expect.poll(countInSidebar).toBe(countBefore + 1);
});
