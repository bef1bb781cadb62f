/*
 * Draws the image lightbox while the chat store holds one, with the store's own actions for
 * closing it and for moving between pictures.
 */
import { ImageLightbox } from '@velmora/app-shared/conversation/attachments/image-lightbox';
import {
  useConversationChat,
  useConversationChatStores,
} from '@velmora/hooks/conversation/visit/conversation-chat-context';

export function ConversationImageLightbox() {
  // Actions are read without a subscription; only a change of the lightbox renders this again.
  const { closeLightbox, showPreviousPicture, showNextPicture } = useConversationChatStores().chat.getState();
  const lightbox = useConversationChat((state) => state.lightbox);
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
