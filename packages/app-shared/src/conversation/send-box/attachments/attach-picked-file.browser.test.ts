/*
 * Checks in a browser how a picked file is prepared, because decoding and drawing a picture need
 * the browser's own canvas. The cases go from an unchanged PNG over converted pictures to files
 * that are refused.
 */
import { heicPhoto, pictureFile } from '@velmora/test-kit/picture-files';
import { expect, test } from 'vitest';
import { attachPickedFile, prepareImageForUpload } from './attach-picked-file';

test('a picture type that the site accepts is not changed, and a HEIC photo becomes a JPEG', async () => {
  const png = await pictureFile('a.png');
  // `toBe` compares identity, so the very same `File` must come back and not an equal copy.
  expect(await prepareImageForUpload(png)).toBe(png);
  expect(await attachPickedFile(await heicPhoto())).toMatchObject({
    isImage: true,
    file: { name: 'IMG_1.jpg', type: 'image/jpeg' },
  });
});

test('any other picture becomes a JPEG of at most 2560 pixels, with white for transparency', async () => {
  // The browser cannot write an AVIF picture. A PNG with that name and type serves as well, because the browser
  // recognises the format by the bytes.
  const logo = new File([await pictureFile('', 'image/png', 5120, 100)], 'logo.avif', { type: 'image/avif' });
  const jpeg = (await prepareImageForUpload(logo))!;
  const bitmap = await createImageBitmap(jpeg);
  // The width is halved from 5120 to 2560, and the height follows from 100 to 50.
  expect([jpeg.name, jpeg.type, bitmap.width, bitmap.height]).toEqual(['logo.jpg', 'image/jpeg', 2560, 50]);

  const pen = new OffscreenCanvas(2560, 50).getContext('2d')!;
  pen.drawImage(bitmap, 0, 0);
  expect([...pen.getImageData(2500, 25, 1, 1).data]).toEqual([255, 255, 255, 255]);
});

test.each([
  [
    { name: 'a.tiff', type: 'image/tiff', size: 1 },
    '「a.tiff」無法附加：不支援的圖片格式，或壓縮後仍超過 50MB',
  ],
  [{ name: 'a.mp4', type: 'video/mp4', size: 209_715_201 }, '「a.mp4」超過 200MB 上限'],
])('refuses %j', async ({ name, type, size }, refusal) => {
  // The size is only pretended, so no large file is needed. 209,715,201 is one byte more than 200
  // × 1024 × 1024.
  const file = Object.defineProperty(new File(['x'], name, { type }), 'size', { value: size });
  expect(await attachPickedFile(file)).toEqual({ kind: 'refused', refusal });
});
