/*
 * Connects two stores: the cards with their finished pictures, and the pictures that are still
 * being prepared. Picked pictures wait under a key made of card and slot, and a callback later
 * writes them into the card. Whatever clears a slot or removes a card must therefore also discard
 * what is pending under that key, or a late picture would turn up in a slot that was already
 * cleared. The functions that change a card here discard first and then change the card.
 */
import { videoModelById, type VideoModel } from '@velmora/core/media-editor/media-models';
import type { PicturePick } from '@velmora/core/media-editor/picture-pick';
import {
  firstFrameRoom,
  type FrameSlot,
  type PendingFrames,
} from '@velmora/core/media-editor/video-workspace/frame-slots';
import type { VideoCard } from '@velmora/core/media-editor/video-workspace/video-card';
import type { ConvertPicture, PendingPictures } from '../image-workspace/pending-pictures';
import { usePendingTiles } from '../image-workspace/use-card-pictures';
import { videoCardWithId, type VideoWorkspaceStore } from './video-workspace-store';

export interface FrameStores {
  cards: VideoWorkspaceStore;
  pending: PendingPictures;
}

/** What `takeFramePictures` needs. */
export interface FrameReceiving extends FrameStores {
  convert: ConvertPicture;
}

/** The key under which the pending pictures of one frame slot are stored. */
export const frameImagesKey = (cardId: string, slot: FrameSlot) => `video-workspace:${cardId}:${slot}`;

export function usePendingFrames(pending: PendingPictures, cardId: string): PendingFrames {
  const firstFrame = usePendingTiles(pending, frameImagesKey(cardId, 'firstFrame')).length;
  const lastFrame = usePendingTiles(pending, frameImagesKey(cardId, 'lastFrame')).length;
  return { firstFrame, lastFrame };
}

/** Adds the picked pictures to a slot of the card. Those that do not fit are left out. */
export function takeFramePictures(
  parts: FrameReceiving,
  card: VideoCard,
  slot: FrameSlot,
  picks: readonly PicturePick[],
  maxImages: number,
  pending: PendingFrames,
): void {
  if (slot === 'firstFrame') {
    // Pending pictures take up room too. With a limit of 1 and one picture still pending, nothing
    // more is accepted.
    const room = firstFrameRoom(card, maxImages, pending.firstFrame);
    receiveFirstFrames(parts, card.id, picks.slice(0, room), maxImages);
  } else if (picks[0]) {
    receiveLastFrame(parts, card.id, picks[0]);
  }
}

function receiveFirstFrames(
  { cards, pending, convert }: FrameReceiving,
  cardId: string,
  picks: readonly PicturePick[],
  maxImages: number,
): void {
  // Runs when pictures are ready, so it reads the card again instead of using the one from the
  // time of the pick. Pictures added meanwhile are kept, and the limit is applied once more, with
  // the earlier ones first.
  const add = (pictures: File[]) => {
    const current = videoCardWithId(cards.getState(), cardId)?.localImages ?? [];
    cards.getState().update(cardId, { localImages: [...current, ...pictures].slice(0, maxImages) });
  };
  pending.getState().receive(frameImagesKey(cardId, 'firstFrame'), picks, add, convert);
}

function receiveLastFrame(
  { cards, pending, convert }: FrameReceiving,
  cardId: string,
  pick: PicturePick,
): void {
  // The slot holds one picture, so a new one replaces the old one. An empty list stores null.
  const add = ([picture]: File[]) =>
    cards.getState().update(cardId, { localLastFrameImage: picture ?? null });
  pending.getState().receive(frameImagesKey(cardId, 'lastFrame'), [pick], add, convert);
}

/** Drops the pictures that are still being prepared for the slots. */
function discardPendingFrames(
  pending: PendingPictures,
  cardId: string,
  slots: readonly FrameSlot[] = ['firstFrame', 'lastFrame'],
): void {
  for (const slot of slots) pending.getState().discard(frameImagesKey(cardId, slot));
}

export function removeCard({ cards, pending }: FrameStores, id: string): string {
  discardPendingFrames(pending, id);
  return cards.getState().remove(id);
}

/** Changing the mode clears the first and last frame. Choosing the current mode again must not. */
export function changeMode({ cards, pending }: FrameStores, id: string, mode: string | null): void {
  // The check comes before the discard, so choosing the same mode again keeps the pending pictures
  // as well as the finished ones.
  if (mode === null || videoCardWithId(cards.getState(), id)?.mode === mode) return;
  discardPendingFrames(pending, id);
  cards.getState().selectMode(id, mode);
}

export function changeModel(
  { cards, pending }: FrameStores,
  id: string,
  modelId: string | null,
  models: readonly VideoModel[],
): void {
  if (modelId === null) return;
  // Only the last frame depends on the model here; first frames that are still pending survive the
  // change.
  if (!videoModelById(models, modelId).supportsLastFrame) discardPendingFrames(pending, id, ['lastFrame']);
  cards.getState().selectModel(id, modelId, models);
}
