/*
 * Renders one video card: its settings, prompt, frame and clip slots, results, and the button that
 * starts a generation. The outer component looks the record up by id, and the inner one draws it
 * together with what the generate hook and the pending frames report. The mode decides which slots
 * appear, and the slots ask for an uploader by setting `opened`. What is picked in that dialog
 * goes back to the stores under the card's id, from where it reaches the slots again.
 */
import {
  framesConverting,
  type UploaderTarget,
  uploaderLimits,
} from '@velmora/core/media-editor/video-workspace/frame-slots';
import {
  takesLastFrame,
  type VideoCard as CardRecord,
} from '@velmora/core/media-editor/video-workspace/video-card';
import {
  GENERATE_VIDEO_LABEL,
  REMOVE_VIDEO_CARD_LABEL,
  VIDEO_CARD_TITLE,
  VIDEO_PROMPT_LABEL,
  VIDEO_PROMPT_PLACEHOLDER,
} from '@velmora/core/media-editor/video-workspace/video-card-words';
import { useMediaEditor } from '@velmora/hooks/media-editor/frame/media-editor-context';
import { useMediaOptions } from '@velmora/hooks/media-editor/frame/use-frame-state';
import {
  removeCard,
  takeFramePictures,
  usePendingFrames,
} from '@velmora/hooks/media-editor/video-workspace/pending-frames';
import { useVideoCard } from '@velmora/hooks/media-editor/video-workspace/use-video-cards';
import { useVideoCardGenerate } from '@velmora/hooks/media-editor/video-workspace/use-video-card-generate';
import { usePictureWork } from '@velmora/hooks/platform/platform-context';
import { useState } from 'react';
import { CardFrame } from '../card/card-frame';
import { MakeButton } from '../card/make-button';
import { PromptField } from '../card/prompt-field';
import { VIDEO_CARD_ELEMENT_PREFIX } from './card-element';
import { ClipModelSettings, ClipShapeSettings } from './clip-settings';
import { VideoClips } from './video-clips';
import { VideoFrames } from './video-frames';
import { VideoResults } from './video-results';
import { VideoUploaderDialog } from './video-uploader-dialog';

export interface VideoCardProps {
  cardId: string;
  canRemove: boolean;
}

/** One 影片工作台. It only reads its own card, so that changes of other cards do not render it. */
export function VideoCard({ cardId, canRemove }: VideoCardProps) {
  // The lookup may find no card, and then nothing is rendered. This check sits in a component of
  // its own because `Card` calls many hooks that need the record, and hooks may not follow an
  // early return.
  const card = useVideoCard(useMediaEditor().stores.videoCards, cardId);
  return card && <Card card={card} canRemove={canRemove} />;
}

function Card({ card, canRemove }: { card: CardRecord; canRemove: boolean }) {
  const { videoCards: cards, pendingPictures, frame } = useMediaEditor().stores;
  const { convertHeic } = usePictureWork();
  const { videoModels, videoModes } = useMediaOptions(frame);
  const pending = usePendingFrames(pendingPictures, card.id);
  // The settings, slots and button all use the result of this one call, so they are locked and
  // released together by the same `isGenerating`.
  const { mode, model, keys, generate, isGenerating, progress, word } = useVideoCardGenerate(card.id);
  // Null means that no dialog is open. The dialog is mounted only while a target is set, so each
  // opening starts with fresh state inside it.
  const [opened, setOpened] = useState<UploaderTarget | null>(null);

  return (
    <CardFrame
      id={VIDEO_CARD_ELEMENT_PREFIX + card.id}
      title={VIDEO_CARD_TITLE}
      removeLabel={REMOVE_VIDEO_CARD_LABEL}
      onRemove={canRemove ? () => removeCard({ cards, pending: pendingPictures }, card.id) : undefined}
      results={<VideoResults card={card} progress={progress} />}
      foot={
        <>
          <ClipShapeSettings card={card} model={model} disabled={isGenerating} />
          <MakeButton
            label={GENERATE_VIDEO_LABEL}
            icon="play"
            isMaking={isGenerating}
            waitingWord={word}
            disabled={keys.isWaiting || framesConverting(pending) || videoModels.length === 0}
            error={card.error}
            onMake={generate}
          />
        </>
      }
    >
      <ClipModelSettings
        card={card}
        mode={mode}
        model={model}
        modes={videoModes}
        models={videoModels}
        keys={keys}
        disabled={isGenerating}
      />
      <PromptField
        label={VIDEO_PROMPT_LABEL}
        placeholder={VIDEO_PROMPT_PLACEHOLDER}
        prompt={card.localPrompt}
        onChange={(localPrompt) => cards.getState().update(card.id, { localPrompt })}
      />
      {mode.maxImages > 0 && (
        <VideoFrames
          card={card}
          takesLastFrame={takesLastFrame(model)}
          pending={pending}
          disabled={isGenerating}
          onOpen={setOpened}
        />
      )}
      {mode.maxVideos > 0 && (
        <VideoClips
          cardId={card.id}
          clips={card.localVideos}
          maxVideos={mode.maxVideos}
          disabled={isGenerating}
          onOpen={() => setOpened('video')}
        />
      )}
      {opened && (
        <VideoUploaderDialog
          target={opened}
          limits={uploaderLimits(card, opened, mode, pending)}
          onPickPictures={(picks) => {
            // By its type `opened` can also be 'video', which would end up as 'firstFrame' here.
            // That does not happen, because the dialog calls `onPickPictures` for the two frame
            // targets only.
            const slot = opened === 'lastFrame' ? 'lastFrame' : 'firstFrame';
            // The HEIC conversion comes from the platform context and is handed over with the
            // stores. While `framesConverting` reports a conversion among the pending frames, the
            // make button stays disabled, so a generation cannot start without the picture.
            const stores = { cards, pending: pendingPictures, convert: convertHeic };
            // The limit is the one of the mode at the time of picking, the same mode from which
            // `uploaderLimits` worked out what the dialog allows.
            takeFramePictures(stores, card, slot, picks, mode.maxImages, pending);
          }}
          onPickClips={(clips) => cards.getState().addClips(card.id, clips, mode.maxVideos)}
          onClose={() => setOpened(null)}
        />
      )}
    </CardFrame>
  );
}
