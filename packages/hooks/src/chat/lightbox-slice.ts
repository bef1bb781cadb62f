/*
 * Holds the pictures and the position of the shown one in a single nullable object, so closing
 * drops both together.
 */
import type { MessageAttachment } from '@velmora/core/conversation/message';
import type { StateCreator } from 'zustand/vanilla';

export interface LightboxSlice {
  lightbox: { pics: readonly MessageAttachment[]; index: number } | null;
  openLightbox(pics: readonly MessageAttachment[], startIndex?: number): void;
  closeLightbox(): void;
  showPreviousPicture(): void;
  showNextPicture(): void;
}

export function createLightboxSlice(): StateCreator<LightboxSlice> {
  return (set, get) => {
    const moveBy = (step: number) => {
      const { lightbox } = get();
      // A step past either end finds no picture and sets nothing: with three pictures, index 2
      // plus 1 reads `pics[3]`, which is undefined.
      if (lightbox?.pics[lightbox.index + step])
        set({ lightbox: { ...lightbox, index: lightbox.index + step } });
    };

    return {
      lightbox: null,
      openLightbox(pics, startIndex = 0) {
        if (pics.length === 0) return;
        // Kept within the list: for three pictures, 7 becomes 2 and -1 becomes 0.
        set({ lightbox: { pics, index: Math.max(0, Math.min(startIndex, pics.length - 1)) } });
      },
      closeLightbox: () => set({ lightbox: null }),
      showPreviousPicture: () => moveBy(-1),
      showNextPicture: () => moveBy(1),
    };
  };
}
