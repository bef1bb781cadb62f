/*
 * Draws the picture slots for the start and, if the model takes one, the end of a clip. Both slots
 * go through the same `Frame`, which derives from the card and its pending pictures whether to
 * show an opener, a loading tile or the picture. Opening is left to the parent, while removing
 * calls the card store directly.
 */
import {
  type FrameSlot,
  frameSlotView,
  type PendingFrames,
  slotPicked,
} from '@velmora/core/media-editor/video-workspace/frame-slots';
import type { VideoCard } from '@velmora/core/media-editor/video-workspace/video-card';
import {
  FIRST_FRAME_LABEL,
  firstFrameName,
  LAST_FRAME_LABEL,
  PICK_FIRST_FRAME,
} from '@velmora/core/media-editor/video-workspace/video-card-words';
import { useMediaEditor } from '@velmora/hooks/media-editor/frame/media-editor-context';
import { RequiredMark } from '@velmora/ui/form/required-mark';
import { PendingImageTile } from '../picture/pending-image-tile';
import { useObjectUrls } from '../picture/use-object-urls';
import { SLOT_BOX, SlotOpener, SlotPicture, SlotTitle } from './slot-parts';

interface FramesProps {
  card: VideoCard;
  pending: PendingFrames;
  /** True while the card generates. */
  disabled: boolean;
  onOpen(slot: FrameSlot): void;
}

/**
 * `takesLastFrame` is kept apart from the shared props, so that the rest can be spread onto both
 * slots unchanged.
 */
export interface VideoFramesProps extends FramesProps {
  takesLastFrame: boolean;
}

/** The first and the last picture of a clip. */
export function VideoFrames({ takesLastFrame, ...frames }: VideoFramesProps) {
  const { removeFirstFrame, removeLastFrame } = useMediaEditor().stores.videoCards.getState();
  // The start slot stands for a list, and its × removes position 0. With two pictures the second
  // one moves up and becomes the first frame, and the name on the picture is worked out from the
  // new length.
  const { id, localImages } = frames.card;
  return (
    <>
      <Frame
        {...frames}
        slot="firstFrame"
        label={FIRST_FRAME_LABEL}
        required
        name={firstFrameName(localImages.length)}
        words={PICK_FIRST_FRAME}
        onRemove={() => removeFirstFrame(id, 0)}
      />
      {takesLastFrame && (
        <Frame
          {...frames}
          slot="lastFrame"
          label={LAST_FRAME_LABEL}
          name="結束畫面"
          words="點擊選擇影片結束畫面"
          note="可用於生成平滑過渡影片"
          onRemove={() => removeLastFrame(id)}
        />
      )}
    </>
  );
}

/**
 * The start and end slots differ only in these props. `onRemove` takes no argument, because the
 * caller has already bound the card and the position.
 */
interface FrameProps extends FramesProps {
  slot: FrameSlot;
  label: string;
  required?: boolean;
  /** The label on the picture. */
  name: string;
  /** The text of the empty slot. */
  words: string;
  note?: string;
  onRemove(): void;
}

function Frame({
  card,
  pending,
  disabled,
  onOpen,
  slot,
  label,
  required = false,
  name,
  words,
  note,
  onRemove,
}: FrameProps) {
  // Pending pictures are weighed together with the card, so a slot can show that a picture is on
  // its way before the card holds it.
  const view = frameSlotView(slot, pending, card);
  const picture = view.kind === 'picture' ? view.picture : null;
  // Hooks must run on each render, so a slot without a picture passes an empty list instead of
  // skipping the call.
  const addresses = useObjectUrls(picture ? [picture] : []);
  return (
    <div {...SLOT_BOX} data-test={slot} className="flex flex-col gap-1.5">
      <SlotTitle
        title={
          <>
            {required && <RequiredMark />} {label}
          </>
        }
        picked={slotPicked(card, slot)}
      />
      {view.kind === 'opener' && (
        <SlotOpener words={words} note={note} disabled={disabled} onClick={() => onOpen(slot)} />
      )}
      {view.kind === 'loading' && <PendingImageTile shape="video" />}
      {picture && (
        <SlotPicture
          // The next picture gets a button of its own, so that a double click on × removes only one.
          key={addresses.get(picture)}
          src={addresses.get(picture)}
          alt={label}
          name={name}
          disabled={disabled}
          onRemove={onRemove}
        />
      )}
    </div>
  );
}
