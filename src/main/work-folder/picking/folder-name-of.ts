import { cutToBytes, MOST_NAME_BYTES } from '../../cut-to-bytes';

const WINDOWS_DEVICE = /^(con|prn|aux|nul|(com|lpt)[\d¹²³]) *(\.|$)/i;

/** Turns an Environment's name into a single folder name that is visible and valid on every system. */
export function folderNameOf(name: string): string {
  const allowed = name.replace(/[<>:"/\\|?*\p{Cc}\p{Cs}]/gu, '-').replace(/^[.\s]+/, '');
  const plain = cutToBytes(allowed, MOST_NAME_BYTES).replace(/[.\s]+$/, '') || '環境';
  return WINDOWS_DEVICE.test(plain) ? `_${plain}` : plain;
}
