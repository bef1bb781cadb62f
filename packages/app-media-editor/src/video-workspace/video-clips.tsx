/*
 * Shows the reference clips of a card as removable tiles, below a button that asks the parent to
 * open the uploader. The clips come in as props, while a removal goes straight to the card store
 * by position and returns as a shorter list. The counter, the button's text and its disabled state
 * all follow from comparing the list with `maxVideos`.
 */
import { cn } from '@velmora/core/look/cn';
import { useMediaEditor } from '@velmora/hooks/media-editor/frame/media-editor-context';
import { Icon } from '@velmora/ui/button/icon';
import { PicturePickBox } from '../picture/picture-pick-box';
import { useObjectUrls } from '../picture/use-object-urls';
import { SLOT_BOX, SlotTile } from './slot-parts';

export interface VideoClipsProps {
  cardId: string;
  clips: readonly File[];
  /** The number of clips that the card's mode allows. */
  maxVideos: number;
  /** True while the card generates. */
  disabled: boolean;
  onOpen(): void;
}

/** 參考影片: the clips that are sent with the prompt. */
export function VideoClips({ cardId, clips, maxVideos, disabled, onOpen }: VideoClipsProps) {
  // Only the action is taken, without subscribing to the store, since the parent already passes
  // new clips down.
  const { removeClip } = useMediaEditor().stores.videoCards.getState();
  const addresses = useObjectUrls(clips);
  // With `>=`, a list above the limit counts as full too: 2 clips with a limit of 1 would show "2
  // / 1 部" and a disabled button.
  const isFull = clips.length >= maxVideos;
  return (
    <div {...SLOT_BOX} data-test="video-clips" className="flex flex-col gap-1.5">
      <div className="flex items-center gap-1 text-xs">
        <Icon name="film" />
        參考影片
        <span className={cn('ml-auto text-muted', isFull && 'text-warning-ink')}>
          {`${clips.length} / ${maxVideos} 部`}
        </span>
      </div>
      <PicturePickBox disabled={disabled || isFull} onClick={() => onOpen()}>
        {isFull ? '已達上限' : '點擊選擇影片'}
      </PicturePickBox>
      {clips.length > 0 && (
        <div className="grid grid-cols-2 gap-2">
          {clips.map((clip, index) => (
            <SlotTile
              key={addresses.get(clip) ?? index}
              name={`影片 ${index + 1}`}
              removeLabel={`移除影片 ${index + 1}`}
              disabled={disabled}
              onRemove={() => removeClip(cardId, index)}
            >
              <video src={addresses.get(clip)} muted className="pointer-events-none size-full object-cover" />
            </SlotTile>
          ))}
        </div>
      )}
    </div>
  );
}
