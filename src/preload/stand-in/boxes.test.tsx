/*
 * Tests in a real browser that a system box over an open dialog of the page takes the keys, and
 * that the focus returns to the page's input afterwards.
 */
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { createBoxes } from './boxes';
import { createDeskLayer, DESK_ELEMENT } from './desk-layer';

async function openOverDialog() {
  const onClose = vi.fn<() => void>();
  await render(
    <ModalShell title="建立環境" onClose={onClose}>
      <input aria-label="名稱" />
    </ModalShell>,
  );
  const name = page.getByRole('textbox', { name: '名稱' });
  await name.click();
  // The layer is attached outside the rendered component, so the test has to remove it itself.
  onTestFinished(() => document.querySelector(DESK_ELEMENT)?.remove());
  return { boxes: createBoxes(createDeskLayer()), name, onClose };
}

test("a path can be typed while one of the page's dialogs is open, which then gets the focus back", async () => {
  const { boxes, name, onClose } = await openOverDialog();
  // The box opens and takes the focus before the call returns, so typing can start at once.
  const picked = boxes.askForPath({ title: '選擇資料夾', path: '' });
  await userEvent.keyboard('/home/lin/對帳{Enter}');
  expect(await picked).toBe('/home/lin/對帳');
  await expect.element(name).toHaveFocus();
  // An empty input shows that none of the typed path reached the page.
  await expect.element(name).toHaveValue('');
  expect(onClose).not.toHaveBeenCalled();
});

test('Escape closes only the system dialog', async () => {
  const { boxes, name, onClose } = await openOverDialog();
  const box = {
    title: '',
    message: '要離開嗎？',
    detail: '',
    buttons: ['離開', '取消'],
    defaultId: 0,
    cancelId: 1,
  };
  const answered = boxes.showMessage(box);
  await userEvent.keyboard('{Escape}');
  // Escape answers with `cancelId`, not with the default button's 0.
  expect(await answered).toBe(1);
  await expect.element(name).toHaveFocus();
  expect(onClose).not.toHaveBeenCalled();
});
