/** Converts a colour from any CSS notation to a hash sign and six hexadecimal digits. */
export function hexOfColour(colour: string): string {
  const pen = new OffscreenCanvas(1, 1).getContext('2d')!;
  pen.fillStyle = colour;
  pen.fillRect(0, 0, 1, 1);
  const digits = [...pen.getImageData(0, 0, 1, 1).data.subarray(0, 3)].map((part) =>
    part.toString(16).padStart(2, '0'),
  );
  return `#${digits.join('')}`;
}
