/** Rejects when the browser cannot draw the file. */
export function loadPicture(picture: Blob): Promise<HTMLImageElement> {
  const address = URL.createObjectURL(picture);
  return new Promise<HTMLImageElement>((resolve, reject) => {
    const image = new Image();
    image.crossOrigin = 'anonymous';
    image.onload = () => resolve(image);
    image.onerror = () => reject(new Error('Failed to load image'));
    image.src = address;
  }).finally(() => URL.revokeObjectURL(address));
}
