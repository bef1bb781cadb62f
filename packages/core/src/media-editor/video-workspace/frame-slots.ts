import { pictureRoom } from '../picture-pick';
import type { VideoCard } from './video-card';

export type FrameSlot = 'firstFrame' | 'lastFrame';

/** What the card's file window is open for. */
export type UploaderTarget = FrameSlot | 'video';

/** How many pictures are on their way to each slot of a card. */
export type PendingFrames = Readonly<Record<FrameSlot, number>>;

export type FrameSlotView = { kind: 'opener' } | { kind: 'loading' } | { kind: 'picture'; picture: File };

type Frames = Pick<VideoCard, 'localImages' | 'localLastFrameImage'>;

export function frameSlotView(slot: FrameSlot, pending: PendingFrames, card: Frames): FrameSlotView {
  const picture = pictureIn(slot, card);
  if (picture) return { kind: 'picture', picture };
  return { kind: pending[slot] > 0 ? 'loading' : 'opener' };
}

export const slotPicked = (card: Frames, slot: FrameSlot): boolean => pictureIn(slot, card) !== null;

/** A make has to wait for them. */
export const framesConverting = ({ firstFrame, lastFrame }: PendingFrames): boolean =>
  firstFrame + lastFrame > 0;

export const uploaderKindOf = (target: UploaderTarget) => (target === 'video' ? 'video' : 'image');

export const firstFrameRoom = (card: Frames, maxImages: number, pendingCount: number): number =>
  pictureRoom(maxImages, card.localImages.length + pendingCount);

/** How much the file window's target holds, of how much it takes. */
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
