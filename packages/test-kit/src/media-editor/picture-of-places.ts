/** A picture whose pixels contain their own position: x as red and y as green. */
export function pictureOfPlaces(width: number, height: number): string {
  const canvas = Object.assign(document.createElement('canvas'), { width, height });
  const pen = canvas.getContext('2d')!;
  const pixels = pen.createImageData(width, height);
  for (let at = 0; at < width * height; at += 1) {
    pixels.data.set([at % width, Math.floor(at / width), 0, 255], 4 * at);
  }
  pen.putImageData(pixels, 0, 0);
  return canvas.toDataURL();
}
