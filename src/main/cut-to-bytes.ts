/** Most file systems allow names of 255 bytes, and a number such as " (100)" may be added. */
export const MOST_NAME_BYTES = 240;

/**
 * Returns the longest beginning of the text that takes at most `most` bytes as UTF-8, without cutting a character in
 * two.
 */
export function cutToBytes(text: string, most: number): string {
  const characters = Array.from(text);
  while (Buffer.byteLength(characters.join('')) > most) characters.pop();
  return characters.join('');
}
