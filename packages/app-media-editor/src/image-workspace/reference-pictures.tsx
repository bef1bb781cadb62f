/*
 * Shows the pictures of a card, followed by those still being prepared, and lets a person add,
 * sort and remove them. The card store holds the files that are ready, and `count` from
 * `useCardPictures` decides whether there is room for more. Picks from the dialog are cut to the
 * free places and handed to the store. The changed list comes back through the subscription to
 * this card.
 */
import { cn } from '@velmora/core/look/cn';
import {
  CARD_PICTURES_FULL,
  CARD_PICTURES_LABEL,
  CARD_PICTURES_PICK,
  cardPictureAlt,
  cardPictureCountLabel,
  REMOVE_CARD_PICTURE,
} from '@velmora/core/media-editor/image-workspace/card-picture-words';
import { type PicturePick, pictureRoom } from '@velmora/core/media-editor/picture-pick';
import { useMediaEditor } from '@velmora/hooks/media-editor/frame/media-editor-context';
import { cardWithId } from '@velmora/hooks/media-editor/image-workspace/image-workspace-store';
import { useCardPictures } from '@velmora/hooks/media-editor/image-workspace/use-card-pictures';
import { useCard } from '@velmora/hooks/media-editor/image-workspace/use-image-cards';
import { usePictureWork } from '@velmora/hooks/platform/platform-context';
import { Label } from '@velmora/ui/form/label';
import { useState } from 'react';
import { ImageUploaderModal } from '../picture/image-uploader-modal';
import { PendingImageTile } from '../picture/pending-image-tile';
import { PicturePickBox } from '../picture/picture-pick-box';
import { PictureTile } from '../picture/picture-tile';
import { useDragToReorder } from '../picture/use-drag-to-reorder';
import { useObjectUrls } from '../picture/use-object-urls';

export interface ReferencePicturesProps {
  cardId: string;
  /** How many pictures the model allows. 0 until the models are read. */
  maxImages: number;
  /** True while the card generates. */
  disabled: boolean;
}

/**
 * One shared empty list. A new `[]` in each render would look like a changed list to the hooks
 * that receive it.
 */
const NO_PICTURES: readonly File[] = [];

/** 參考圖片: the pictures that are sent with the prompt, in this order. */
export function ReferencePictures({ cardId, maxImages, disabled }: ReferencePicturesProps) {
  const { imageCards, pendingPictures } = useMediaEditor().stores;
  const { convertHeic } = usePictureWork();
  const card = useCard(imageCards, cardId);
  const pictures = card?.localImages ?? NO_PICTURES;
  const { pending, count } = useCardPictures(pendingPictures, {
    id: cardId,
    localImages: pictures,
    styleThemeId: card?.styleThemeId ?? '',
  });
  // Addresses are looked up by the File object itself, not by name, so two files with the same
  // name stay apart. A file that has no address yet gets no tile.
  const addresses = useObjectUrls(pictures);
  // The hook gets a function that reads the store, not the list of this render. The order can then
  // be worked out from the current list, which may have grown since the drag began.
  const { draggedIndex, dragOverIndex, dragListeners } = useDragToReorder(
    () => cardWithId(imageCards.getState(), cardId)?.localImages ?? NO_PICTURES,
    (localImages) => imageCards.getState().updateWorkspace(cardId, { localImages }),
  );
  // The dialog is mounted only while this is true, so it starts with fresh state each time it is
  // opened.
  const [isPicking, setPicking] = useState(false);

  // Before the models are read, 0 >= 0 makes this true, which disables the box. The texts and the
  // warning colour therefore also ask for `count > 0`, so that an empty card does not claim to be
  // full.
  const isFull = count >= maxImages;
  // With a limit of 3 and a count of 2, one pick goes through and the others are dropped.
  // `convertHeic` is handed over because it comes from a React context, which a store cannot read.
  const receive = (picks: PicturePick[]) =>
    imageCards
      .getState()
      .receiveLocalImages(cardId, picks.slice(0, pictureRoom(maxImages, count)), maxImages, convertHeic);

  // The count is hidden while both numbers are 0, so nothing like 0 / 0 appears before the models
  // are read. It does appear with a limit of 0 if the card already has pictures.
  return (
    <Label
      label={CARD_PICTURES_LABEL}
      size="xs"
      aside={
        <span
          data-test="card-picture-count"
          className={cn('ml-auto text-xs text-muted', isFull && count > 0 && 'text-warning-ink')}
        >
          {(maxImages > 0 || count > 0) && cardPictureCountLabel(count, maxImages)}
        </span>
      }
    >
      <PicturePickBox disabled={disabled || isFull} onClick={() => setPicking(true)}>
        {isFull && count > 0 ? CARD_PICTURES_FULL : CARD_PICTURES_PICK}
      </PicturePickBox>
      {count > 0 && (
        <div className="grid grid-cols-4 gap-2">
          {pictures.map((picture, index) => {
            // The address doubles as the key, so a tile keeps its element when its picture changes
            // place. The labels count from 1 and the store from 0: the button 移除圖片 2 removes index
            // 1.
            const address = addresses.get(picture);
            return (
              address && (
                <PictureTile
                  key={address}
                  src={address}
                  alt={cardPictureAlt(index)}
                  removeLabel={`${REMOVE_CARD_PICTURE} ${index + 1}`}
                  disabled={disabled}
                  isDragged={draggedIndex === index}
                  isDropTarget={dragOverIndex === index}
                  onRemove={() => imageCards.getState().removeLocalImage(cardId, index)}
                  {...dragListeners(index)}
                />
              )
            );
          })}
          {pending.map(({ id }) => (
            <PendingImageTile key={id} />
          ))}
        </div>
      )}
      {isPicking && (
        <ImageUploaderModal
          maxImages={maxImages}
          currentCount={count}
          onPick={receive}
          onClose={() => setPicking(false)}
        />
      )}
    </Label>
  );
}
