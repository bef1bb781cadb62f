import { getInitials } from '../../conversation/message-sender';

const AVATAR_SIZE = 128;

/** The centre of the picture in a circle, as the data URL of a PNG. */
export async function cutIntoACircle(src: string): Promise<string> {
  const picture = await loadPicture(src);
  const side = Math.min(picture.width, picture.height);
  const context = circleCanvas(side);
  if (!context) throw new Error('Failed to get canvas context');
  context.clip();
  context.drawImage(picture, (side - picture.width) / 2, (side - picture.height) / 2);
  return context.canvas.toDataURL('image/png');
}

/** The initials of a name in a circle, as the data URL of a PNG. Empty if the browser cannot draw on a canvas. */
export function createInitialsAvatar(name: string): string {
  const context = circleCanvas(AVATAR_SIZE);
  if (!context) return '';
  context.fillStyle = '#2384c2';
  context.fill();
  context.fillStyle = '#ffffff';
  context.font = `bold ${AVATAR_SIZE * 0.4}px sans-serif`;
  context.textAlign = 'center';
  context.textBaseline = 'middle';
  context.fillText(getInitials(name), AVATAR_SIZE / 2, AVATAR_SIZE / 2);
  return context.canvas.toDataURL('image/png');
}

/** A square canvas with a circle of the same size as its current path. */
export function circleCanvas(
  side: number,
  canvas: HTMLCanvasElement = document.createElement('canvas'),
): CanvasRenderingContext2D | null {
  canvas.width = side;
  canvas.height = side;
  const context = canvas.getContext('2d');
  context?.beginPath();
  context?.arc(side / 2, side / 2, side / 2, 0, Math.PI * 2);
  return context;
}

/**
 * Waits for the load event, because `decode()` does not finish while the window is hidden, which is when notifications
 * are shown.
 */
function loadPicture(src: string): Promise<HTMLImageElement> {
  return new Promise((resolve, reject) => {
    const picture = new Image();
    // Without this, a canvas with a picture from another origin cannot be read.
    picture.crossOrigin = 'anonymous';
    picture.addEventListener('load', () => resolve(picture));
    picture.addEventListener('error', () => reject(new Error('Failed to load image')));
    picture.src = src;
  });
}
