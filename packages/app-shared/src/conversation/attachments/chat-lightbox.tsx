/*
 * Connects the lightbox state of a chat store to `ImageLightbox`, which is mounted only while that
 * state is set.
 */
import type { LightboxSlice } from '@velmora/hooks/chat/lightbox-slice';
import { useStore, type StoreApi } from 'zustand';
import { ImageLightbox } from './image-lightbox';

/** The pictures that were opened in a chat. */
export function ChatLightbox({ chat }: { chat: StoreApi<LightboxSlice> }) {
  // Read once per render without subscribing, so only a change of `lightbox` renders this again.
  const { closeLightbox, showPreviousPicture, showNextPicture } = chat.getState();
  const lightbox = useStore(chat, (state) => state.lightbox);
  return (
    lightbox && (
      <ImageLightbox
        {...lightbox}
        onClose={closeLightbox}
        onPrevious={showPreviousPicture}
        onNext={showNextPicture}
      />
    )
  );
}
