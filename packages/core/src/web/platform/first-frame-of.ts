import { FIRST_FRAME_QUALITY } from '../../media-editor/media-file-kinds';
import { canvasOf } from './canvas-of';

const LOAD_ERROR = 'Failed to load video';

/** The first frame of a clip as the data URL of a JPEG. */
export async function firstFrameOf(clip: Blob): Promise<string> {
  const address = URL.createObjectURL(clip);
  const video = document.createElement('video');
  try {
    await loadFirstFrame(video, address);
    const { canvas, pen } = canvasOf(video.videoWidth, video.videoHeight);
    const frame = await frameOf(video);
    pen.drawImage(frame, 0, 0);
    frame.close();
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
    video.onerror = () => reject(new Error(LOAD_ERROR));
    video.src = address;
  });
}

/**
 * On a busy computer, the frame may not be ready yet after the seek. The video element may then still draw nothing when
 * it already has its frame, so the frame itself must be drawn.
 */
async function frameOf(video: HTMLVideoElement): Promise<VideoFrame> {
  for (let tries = 0; tries < 1000; tries += 1) {
    try {
      return new VideoFrame(video);
    } catch {
      await new Promise((resolve) => setTimeout(resolve, 10));
    }
  }
  throw new Error(LOAD_ERROR);
}
