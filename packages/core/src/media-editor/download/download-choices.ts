import type { CompressionLevel, PictureDownloadOptions } from '../../platform/platform-interfaces';
import type { Size } from '../image-editor/geometry';

/** "svg" is only possible for a stored SVG, which is then downloaded unchanged. */
export type DownloadFormat = 'svg' | 'png' | 'jpeg';

export const DOWNLOAD_FORMAT_CHOICES: readonly { value: DownloadFormat; label: string; note: string }[] = [
  { value: 'svg', label: 'SVG（原始檔）', note: '放大也清楚' },
  { value: 'png', label: 'PNG', note: '保留透明背景' },
  { value: 'jpeg', label: 'JPG', note: '檔案較小' },
];

export const COMPRESSION_LEVEL_CHOICES: readonly { value: CompressionLevel; label: string }[] = [
  { value: 'original', label: '原始' },
  { value: 'high', label: '高品質' },
  { value: 'medium', label: '中等' },
  { value: 'low', label: '省空間' },
];

/** The size options that both download dialogs have. */
export interface DownloadSize {
  /** "original" keeps the size of each picture. */
  sizeKind: 'original' | 'custom';
  /** In pixels. */
  width: number;
  height: number;
}

export const MOST_SIDE = 8192;

/** The typed sides of a custom size. Empty if the original size is kept. */
export function chosenSides({
  sizeKind,
  width,
  height,
}: DownloadSize): Pick<PictureDownloadOptions, 'width' | 'height'> {
  return sizeKind === 'custom' ? { width: possibleSide(width), height: possibleSide(height) } : {};
}

/** Limits a size without changing its proportions. Limiting each side by itself would distort a long picture. */
export function limitedSize({ width, height }: Size): Size {
  const scale = Math.min(1, MOST_SIDE / Math.max(width, height));
  return { width: possibleSide(width * scale), height: possibleSide(height * scale) };
}

export const sizeForWidth = (width: number, shape: Size): Size =>
  limitedSize({ width, height: (width * shape.height) / shape.width });
export const sizeForHeight = (height: number, shape: Size): Size =>
  limitedSize({ width: (height * shape.width) / shape.height, height });

/** The nearest length in pixels that a downloaded picture can have. */
export const possibleSide = (pixels: number) => Math.max(1, Math.min(MOST_SIDE, Math.round(pixels)));
