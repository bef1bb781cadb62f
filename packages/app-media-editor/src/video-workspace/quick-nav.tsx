/*
 * Turns the video cards into navigation dots, in the order of the cards. Each dot finds its card
 * by an element id made of the shared prefix and the card's id, so the cards must build their ids
 * in the same way.
 */
import { modeNameOf } from '@velmora/core/media-editor/video-workspace/clip-words';
import { useMediaEditor } from '@velmora/hooks/media-editor/frame/media-editor-context';
import { useMediaOptions } from '@velmora/hooks/media-editor/frame/use-frame-state';
import { useVideoCards } from '@velmora/hooks/media-editor/video-workspace/use-video-cards';
import { QuickNavDots } from '../card/quick-nav-dots';
import { VIDEO_CARD_ELEMENT_PREFIX } from './card-element';

/** A dot for each card, named after the card's mode. */
export function QuickNav() {
  const { videoCards, frame } = useMediaEditor().stores;
  const cards = useVideoCards(videoCards);
  const { videoModes } = useMediaOptions(frame);
  return (
    <QuickNavDots
      dots={cards.map(({ id, mode }) => ({
        elementId: VIDEO_CARD_ELEMENT_PREFIX + id,
        name: modeNameOf(videoModes, mode),
      }))}
    />
  );
}
