import { FIRST_FRAME_QUALITY } from '../../media-editor/media-file-kinds';
import { canvasOf } from './canvas-of';

/** The first frame of a clip as the data URL of a JPEG. */
export async function firstFrameOf(clip: Blob): Promise<string> {
  const address = URL.createObjectURL(clip);
  const video = document.createElement('video');
  try {
    await loadFirstFrame(video, address);
    await untilDrawable(video);
    const { canvas, pen } = canvasOf(video.videoWidth, video.videoHeight);
    pen.drawImage(video, 0, 0);
    return canvas.toDataURL('image/jpeg', FIRST_FRAME_QUALITY);
  } finally {
    // Otherwise the element would continue to request the clip from the released address.
    video.removeAttribute('src');
    video.load();
    URL.revokeObjectURL(address);
  }
}

function loadFirstFrame(video: HTMLVideoElement, address: string): Promise<void> {
  return new Promise((resolve, reject) => {
    video.muted = true;
    video.preload = 'metadata';
    video.crossOrigin = 'anonymous';
    video.onloadeddata = () => {
      video.currentTime = 0;
    };
    video.onseeked = () => resolve();
    video.onerror = () => reject(new Error('Failed to load video'));
    video.src = address;
  });
}

/** On a busy computer, the frame may not be ready yet after the seek, and the picture would be black. */
async function untilDrawable(video: HTMLVideoElement): Promise<void> {
  for (let tries = 0; tries < 1000 && !hasFrame(video); tries += 1) {
    await new Promise((resolve) => setTimeout(resolve, 10));
  }
}

function hasFrame(video: HTMLVideoElement): boolean {
  try {
    new VideoFrame(video).close();
    return true;
  } catch {
    return false;
  }
}
