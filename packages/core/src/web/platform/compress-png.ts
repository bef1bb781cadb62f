import type { Options } from 'browser-image-compression';

/**
 * Compresses a PNG to a given size in few tries, because each takes seconds. The compressor itself would need up to
 * ten, each with 5% shorter sides and 15% fewer colours. Here, the result of the first try tells how much must be
 * reduced.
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

/** The width and the height are in the first bytes of a PNG. */
async function longestSideOf(png: Blob): Promise<number> {
  const sides = new DataView(await png.slice(16, 24).arrayBuffer());
  return Math.max(sides.getUint32(0), sides.getUint32(4));
}
