/*
 * Connects the chat store's `lightbox` to the shared image viewer, and draws nothing while it is
 * empty. Only that value is subscribed to; the actions are read once per render.
 */
import { useAiChat, useAiChatStores } from '@velmora/hooks/ai-agent/chat/ai-chat-context';
import { ImageLightbox } from '../../conversation/attachments/image-lightbox';

export function AiImageLightbox() {
  const { closeLightbox, showPreviousPicture, showNextPicture } = useAiChatStores().chat.getState();
  const lightbox = useAiChat((state) => state.lightbox);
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
