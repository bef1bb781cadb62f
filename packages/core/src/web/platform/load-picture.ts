/** Rejects when the browser cannot draw the file. */
export function loadPicture(picture: Blob): Promise<HTMLImageElement> {
  const address = URL.createObjectURL(picture);
  return loadPictureFrom(address).finally(() => URL.revokeObjectURL(address));
}

/** A canvas that draws the picture can be read back. */
export function loadPictureFrom(address: string): Promise<HTMLImageElement> {
  return new Promise((resolve, reject) => {
    const image = new Image();
    image.crossOrigin = 'anonymous';
    image.onload = () => resolve(image);
    image.onerror = () => reject(new Error('Failed to load image'));
    image.src = address;
  });
}
