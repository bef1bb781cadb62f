/** Most file systems take 255 bytes, and a number such as " (100)" may follow. */
const MOST_BYTES = 240;
const WINDOWS_DEVICE = /^(con|prn|aux|nul|(com|lpt)[\d¹²³]) *(\.|$)/i;

/** Turns an Environment's name into one plain, visible folder name that every system takes. */
export function folderNameOf(name: string): string {
  const characters = Array.from(name.replace(/[<>:"/\\|?*\p{Cc}\p{Cs}]/gu, '-').replace(/^[.\s]+/, ''));
  while (Buffer.byteLength(characters.join('')) > MOST_BYTES) characters.pop();
  const plain = characters.join('').replace(/[.\s]+$/, '') || '環境';
  return WINDOWS_DEVICE.test(plain) ? `_${plain}` : plain;
}
