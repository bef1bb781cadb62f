import type { Options } from 'browser-image-compression';

/**
 * Brings a PNG to a size in few tries, each of which takes seconds. The compressor by itself makes up to ten, with sides
 * 5 % shorter and 15 % fewer colours each. Here the size of the first one tells how far to go at once.
 */
export async function compressPng(
  file: File,
  { maxSizeMB = Infinity, ...settings }: Options,
  compress: (options: Options) => Promise<File>,
): Promise<File> {
  for (;;) {
    const png = await compress({ ...settings, maxIteration: 1 });
    const share = (maxSizeMB * 1024 * 1024) / png.size;
    if (share >= 1) return png.size < file.size ? png : file;
    const scale = 0.98 * share ** 0.37;
    settings.maxWidthOrHeight = Math.floor((await longestSideOf(png)) * scale);
    settings.initialQuality = (settings.initialQuality ?? 1) * scale ** 3;
  }
}

/** A PNG tells its width and height in its first bytes. */
async function longestSideOf(png: Blob): Promise<number> {
  const sides = new DataView(await png.slice(16, 24).arrayBuffer());
  return Math.max(sides.getUint32(0), sides.getUint32(4));
}
