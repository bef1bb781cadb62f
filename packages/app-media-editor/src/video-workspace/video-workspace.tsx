/*
 * Lays out the video tab: a column of cards with an add button, and beside it a row of dots for
 * jumping to a card. The column reads only the ids and leaves each record to its own card, while
 * the dots read whole cards for their modes. Scroll requests, cards and dots meet through one
 * element id, the shared prefix followed by the card's id.
 */
import { modeNameOf } from '@velmora/core/media-editor/video-workspace/clip-words';
import { ADD_VIDEO_CARD_LABEL } from '@velmora/core/media-editor/video-workspace/video-card-words';
import { useMediaEditor } from '@velmora/hooks/media-editor/frame/media-editor-context';
import { useMediaOptions } from '@velmora/hooks/media-editor/frame/use-frame-state';
import {
  useVideoCardIds,
  useVideoCards,
  useVideoScrollRequest,
} from '@velmora/hooks/media-editor/video-workspace/use-video-cards';
import { CardColumn } from '../card/card-column';
import { QuickNavDots } from '../card/quick-nav-dots';
import { useFollowScrollRequest } from '../card/use-follow-scroll-request';
import { VIDEO_CARD_ELEMENT_PREFIX } from './card-element';
import { VideoCard } from './video-card';

/** The 影像工作台 tab. */
export function VideoWorkspace() {
  // Adding reads the model options at the moment of the click, so this component need not
  // subscribe to them.
  const { videoCards, frame } = useMediaEditor().stores;
  // With a single id left, `canRemove` is false and the card gets no remove handler, so the last
  // card stays.
  const cardIds = useVideoCardIds(videoCards);
  useFollowScrollRequest(useVideoScrollRequest(videoCards), VIDEO_CARD_ELEMENT_PREFIX);

  return (
    <>
      <CardColumn
        data-test="video-workspace"
        addLabel={ADD_VIDEO_CARD_LABEL}
        onAdd={() => videoCards.getState().add(frame.getState().options.videoModels)}
      >
        {cardIds.map((id) => (
          <VideoCard key={id} cardId={id} canRemove={cardIds.length > 1} />
        ))}
      </CardColumn>
      <QuickNav />
    </>
  );
}

/** A dot for each card, named after the card's mode. */
export function QuickNav() {
  const { videoCards, frame } = useMediaEditor().stores;
  // This hook sees each change of a card, typed prompts included. Calling it in `VideoWorkspace`
  // would render the whole column on every such change.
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
