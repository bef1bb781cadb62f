import { pictureRoom } from '../picture-pick';
import type { VideoCard } from './video-card';

export type FrameSlot = 'firstFrame' | 'lastFrame';

/** What the upload dialog of a card adds. */
export type UploaderTarget = FrameSlot | 'video';

/** The number of pictures that are still being loaded for the first and for the last frame. */
export type PendingFrames = Readonly<Record<FrameSlot, number>>;

export type FrameSlotView = { kind: 'opener' } | { kind: 'loading' } | { kind: 'picture'; picture: File };

type Frames = Pick<VideoCard, 'localImages' | 'localLastFrameImage'>;

export function frameSlotView(slot: FrameSlot, pending: PendingFrames, card: Frames): FrameSlotView {
  const picture = pictureIn(slot, card);
  if (picture) return { kind: 'picture', picture };
  return { kind: pending[slot] > 0 ? 'loading' : 'opener' };
}

export const slotPicked = (card: Frames, slot: FrameSlot): boolean => pictureIn(slot, card) !== null;

/** No clip can be generated while pictures are being converted. */
export const framesConverting = ({ firstFrame, lastFrame }: PendingFrames): boolean =>
  firstFrame + lastFrame > 0;

export const firstFrameRoom = (card: Frames, maxImages: number, pendingCount: number): number =>
  pictureRoom(maxImages, card.localImages.length + pendingCount);

/** How many files the card has, and how many it can have at most. */
export function uploaderLimits(
  card: Frames & Pick<VideoCard, 'localVideos'>,
  target: UploaderTarget,
  { maxImages, maxVideos }: { maxImages: number; maxVideos: number },
  pending: PendingFrames,
): { max: number; current: number } {
  if (target === 'video') return { max: maxVideos, current: card.localVideos.length };
  if (target === 'lastFrame') {
    return { max: 1, current: (card.localLastFrameImage ? 1 : 0) + pending.lastFrame };
  }
  return { max: maxImages, current: card.localImages.length + pending.firstFrame };
}

const pictureIn = (slot: FrameSlot, { localImages, localLastFrameImage }: Frames): File | null =>
  slot === 'firstFrame' ? (localImages[0] ?? null) : localLastFrameImage;
