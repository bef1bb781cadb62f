/** Most file systems take names of 255 bytes, and a number such as " (100)" may follow. */
export const MOST_NAME_BYTES = 240;

/** The longest beginning of the text that takes at most so many bytes as UTF-8, with no character cut in two. */
export function cutToBytes(text: string, most: number): string {
  const characters = Array.from(text);
  while (Buffer.byteLength(characters.join('')) > most) characters.pop();
  return characters.join('');
}
