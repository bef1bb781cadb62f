/*
 * Exercises the reference pictures of one card without the rest of the app, with a limit of three.
 * A single test adds, sorts, removes, fails to load and picks from the dialog, and each step
 * builds on the list that the step before has left. Names are read from the store and tiles from
 * the page, so both are checked.
 */
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { openMediaEditorPart } from '@velmora/test-kit/media-editor/open-media-editor-part';
import { heicPhoto, pictureFile } from '@velmora/test-kit/picture-files';
import { useMediaEditor } from '@velmora/hooks/media-editor/frame/media-editor-context';
import { useCardIds } from '@velmora/hooks/media-editor/image-workspace/use-image-cards';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { ReferencePictures } from './reference-pictures';

function FirstCard() {
  const [cardId] = useCardIds(useMediaEditor().stores.imageCards);
  return cardId && <ReferencePictures cardId={cardId} maxImages={3} disabled={false} />;
}

/**
 * Matches both wordings of the box, because its text changes when the card is full.
 */
const pickBox = page.getByRole('button', { name: /選擇圖片|不能再加圖片/ });
const pictures = () => page.getByRole('img', { name: /^參考圖片/ });

test('pictures are added in the order in which they were picked, and can be sorted and removed', async () => {
  const { stores, expectError } = await openMediaEditorPart(<FirstCard />);
  const names = () => stores.imageCards.getState().workspaces[0]!.localImages.map(({ name }) => name);

  await pickBox.click();
  const picker = page.getByRole('dialog', { name: '選擇圖片' });
  await userEvent.upload((await picker.findElement()).querySelector('input[type=file]')!, [
    await heicPhoto('first.heic'),
    await pictureFile('second.png'),
    await pictureFile('third.png'),
  ]);
  await expect.element(picker).not.toBeInTheDocument();
  await expect.element(pickBox).toBeDisabled();
  await expect.element(pictures().nth(2)).toBeVisible();
  // The HEIC file needs a conversion and still stays first. The conversion also changes its name
  // from first.heic to first.jpg.
  expect(names()).toEqual(['first.jpg', 'second.png', 'third.png']);
  await expectAccessible();

  // Dropping the first picture on the third moves the other two forward by one place.
  await userEvent.dragAndDrop(pictures().first(), pictures().nth(2));
  expect(names()).toEqual(['second.png', 'third.png', 'first.jpg']);
  await page.getByRole('button', { name: '移除圖片 2' }).click();
  expect(names()).toEqual(['second.png', 'first.jpg']);
  // The last picture has moved up to place 2, so a button with the same name exists again, and it
  // must hold the focus.
  await expect.element(page.getByRole('button', { name: '移除圖片 2' })).toHaveFocus();

  await pickBox.click();
  // The name and type say JPEG, but the content is plain text, so the failure shows up when the
  // picture is loaded. The two earlier pictures must remain.
  await userEvent.upload((await picker.findElement()).querySelector('input[type=file]')!, [
    new File(['no picture'], 'broken.jpg', { type: 'image/jpeg' }),
  ]);
  await expect.element(page.getByText('1 張圖片無法載入，沒有加入')).toBeVisible();
  await expectError('Failed to download a picked image:');
  expect(names()).toEqual(['second.png', 'first.jpg']);

  // There is room for only one more picture, so a press picks it at once.
  await pickBox.click();
  await picker.getByRole('button', { name: '清晨的山' }).first().click();
  await expect.element(page.getByText('3 / 3')).toBeVisible();
  await expect.element(pictures().nth(2)).toBeVisible();
  expect(names()[2]).toMatch(/^asset-/);
});
