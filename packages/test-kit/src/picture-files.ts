import { commands } from 'vitest/browser';

/** A real picture file: a red square on the left, and transparency (where the type has it) on the right. */
export async function pictureFile(name: string, type = 'image/png', width = 64, height = 32): Promise<File> {
  const canvas = new OffscreenCanvas(width, height);
  const pen = canvas.getContext('2d')!;
  pen.fillStyle = '#c33';
  pen.fillRect(0, 0, width / 2, height);
  return new File([await canvas.convertToBlob({ type })], name, { type });
}

/** A HEIC photo without a media type, as it comes from a system that does not know the format. */
export async function heicPhoto(name = 'IMG_1.heic'): Promise<File> {
  const base64 = await commands.readFile('e2e/platform-services/half-red-half-blue.heic', 'base64');
  return new File([Uint8Array.from(atob(base64), (character) => character.charCodeAt(0))], name);
}
