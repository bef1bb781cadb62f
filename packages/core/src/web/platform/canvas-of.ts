/**
 * Creates a canvas of the given size with its 2D context, and throws if there is none.
 */
export function canvasOf(width: number, height: number) {
  const canvas = document.createElement('canvas');
  canvas.width = width;
  canvas.height = height;
  const pen = canvas.getContext('2d');
  if (!pen) throw new Error('Failed to get canvas context');
  return { canvas, pen };
}
