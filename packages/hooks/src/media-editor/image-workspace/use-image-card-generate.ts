/*
 * Connects the generate button of one card to the stores. Pressing it collects the card, its
 * theme, the model and the key, and hands them to makeCardImages. The waiting state comes back
 * through the status of the card in the store, which also drives the progress and the words.
 */
import { themeOfCard } from '@velmora/core/media-editor/image-workspace/card-theme';
import { LOADING_MESSAGES } from '@velmora/core/media-editor/image-workspace/image-make-words';
import type { ImageModel } from '@velmora/core/media-editor/media-models';
import { usePictureWork } from '../../platform/platform-context';
import { useMediaEditor } from '../frame/media-editor-context';
import { IMAGE_MAKE_PACE } from '../make/generating-progress';
import { useMakeWaiting } from '../make/use-make-waiting';
import { makeCardImages } from './image-card-make';
import { cardWithId } from './image-workspace-store';
import { useCard } from './use-image-cards';

export interface ImageCardGenerate {
  generate(): void;
  isGenerating: boolean;
  progress: number;
  word: string;
}

/** `model` is the one that the card shows. `keyId` is the API key that is used for paying, or null for points. */
export function useImageCardGenerate({
  cardId,
  model,
  keyId,
}: {
  cardId: string;
  model: ImageModel;
  keyId: string | null;
}): ImageCardGenerate {
  const { imageCards, themes, http } = useMediaEditor().stores;
  const pictureWork = usePictureWork();
  const isGenerating = useCard(imageCards, cardId)?.status === 'generating';
  const { progress, word } = useMakeWaiting(IMAGE_MAKE_PACE, LOADING_MESSAGES, isGenerating);

  return {
    generate() {
      // Card and themes are read when the button is pressed, so the request uses their latest
      // values and not those of the last render.
      const card = cardWithId(imageCards.getState(), cardId);
      // The card may have been removed since the last render.
      if (!card) return;
      const lists = themes.getState();
      const theme = themeOfCard(card, lists.themes, lists.siteWide);
      const input = { model, theme, credentialId: keyId };
      void makeCardImages({ store: imageCards, http, pictureWork }, cardId, input);
    },
    isGenerating,
    progress,
    word,
  };
}
