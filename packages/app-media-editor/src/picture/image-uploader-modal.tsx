import { AssetPickerModal } from '@velmora/app-shared/asset-picker/asset-picker-modal';
import type { AssetPickAnswer, AssetPickRequest } from '@velmora/core/asset-picker/asset-pick-request';
import { PICTURE_PICKER_ACCEPT } from '@velmora/core/media-editor/media-file-kinds';
import type { PicturePick } from '@velmora/core/media-editor/picture-pick';
import { picturePicksOf } from '@velmora/hooks/media-editor/asset/picture-picks';
import { useAssetWork } from '@velmora/hooks/media-editor/asset/use-asset-work';
import { useMediaFiles } from '@velmora/hooks/media-file/use-media-files';

export interface ImageUploaderModalProps {
  /** The maximum number of pictures in the list. */
  maxImages?: number;
  /** The current number of pictures, including those that are still being read or converted. */
  currentCount?: number;
  hidesAssetsWithoutPicture?: boolean;
  /** Called with at least one picture. The pictures may still be loading. */
  onPick(picks: PicturePick[]): void;
  onClose(): void;
}

/** The dialog 選擇圖片, in which pictures are picked for a card or a theme. It closes as soon as something is picked. */
export function ImageUploaderModal({
  maxImages = 10,
  currentCount = 0,
  hidesAssetsWithoutPicture = false,
  onPick,
  onClose,
}: ImageUploaderModalProps) {
  const work = useAssetWork();
  const mediaFiles = useMediaFiles();
  const room = maxImages - currentCount;
  const request: AssetPickRequest = {
    words: 'picture',
    kinds: ['image'],
    most: room > 0 ? 1 : 0,
    room,
    hidesAssetsWithoutPicture,
    held: { count: currentCount, most: maxImages },
  };

  const take = (answer: AssetPickAnswer) => {
    const picks = picturePicksOf({ work, mediaFiles }, answer, room);
    if (picks.length > 0) onPick(picks);
    onClose();
  };
  return <AssetPickerModal request={request} accept={PICTURE_PICKER_ACCEPT} onAnswer={take} />;
}
