/*
 * Lets a person sort, remove and add the reference pictures of a theme. Saved pictures are
 * addresses on the server and new ones are local files, so each kind has its own list, its own
 * drag state and its own callback. The theme belongs to the parent: a change is reported as the
 * complete new list, and the tiles follow when the theme comes back changed. Picks from the
 * uploader are passed up separately.
 */
import { type StyleTheme, referencePicturesLabel } from '@velmora/core/media-editor/theme/style-theme';
import { TEMPORARY_PICTURE_BADGE } from '@velmora/core/media-editor/theme/theme-words';
import { type PicturePick, pictureRoom } from '@velmora/core/media-editor/picture-pick';
import type { PendingTile } from '@velmora/hooks/media-editor/image-workspace/pending-pictures';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { Icon } from '@velmora/ui/button/icon';
import { Label } from '@velmora/ui/form/label';
import { useState } from 'react';
import { ImageUploaderModal } from '../picture/image-uploader-modal';
import { PendingImageTile } from '../picture/pending-image-tile';
import { PictureTile } from '../picture/picture-tile';
import { useDragToReorder } from '../picture/use-drag-to-reorder';
import { useObjectUrls } from '../picture/use-object-urls';

export interface ThemeReferencePicturesProps {
  theme: StyleTheme;
  /** The number of pictures that the chosen model allows. */
  maxImages: number;
  /**
   * Pictures still loading. They take up room but cannot be moved or removed here.
   */
  pendingTiles: readonly PendingTile[];
  /**
   * Disables the tiles, leaves out their drag listeners and hides the button for adding.
   */
  readOnly: boolean;
  onLocalPicturesChange(files: File[]): void;
  /**
   * Gets the addresses that remain, in order. An address missing from the list is a removed
   * picture.
   */
  onServerPicturesChange(urls: string[]): void;
  onPicturesPicked(picks: PicturePick[]): void;
}

/**
 * The saved pictures of a theme, followed by newly picked ones and those that are still loading. Saved and new pictures
 * can each be sorted, but not mixed.
 */
export function ThemeReferencePictures({
  theme,
  maxImages,
  pendingTiles,
  readOnly,
  onLocalPicturesChange,
  onServerPicturesChange,
  onPicturesPicked,
}: ThemeReferencePicturesProps) {
  const { serverImages, images } = theme;
  // A drop may come after the theme has changed, so the lists are read at that moment and not
  // taken from the render in which the drag began.
  const latest = useLatest(theme);
  // A local file has no address that an image could show, so each gets an object URL, looked up by
  // the file itself.
  const addresses = useObjectUrls(images);
  const [isPicking, setPicking] = useState(false);
  const saved = useDragToReorder(
    () => latest.read().serverImages.map(({ url }) => url),
    onServerPicturesChange,
  );
  // A second drag state keeps the two kinds apart. Index 0 exists in both lists, and with one
  // shared state a drag in one would also mark a tile in the other.
  const unsaved = useDragToReorder(() => latest.read().images, onLocalPicturesChange);
  // Loading pictures count as well, or their places could be given away twice. With a limit of 4,
  // two saved, one new and one loading make 4, and the button for adding disappears.
  const count = serverImages.length + images.length + pendingTiles.length;

  return (
    <Label label={referencePicturesLabel(count, maxImages)} size="xs">
      <div className="grid grid-cols-4 gap-2">
        {serverImages.map(({ id, url }, index) => (
          <PictureTile
            key={id}
            src={url}
            alt={`Server image ${index + 1}`}
            removeLabel="移除"
            removeTestId="theme-picture-remove"
            disabled={readOnly}
            isDragged={saved.draggedIndex === index}
            isDropTarget={saved.dragOverIndex === index}
            onRemove={() =>
              onServerPicturesChange(serverImages.filter((each) => each.id !== id).map((each) => each.url))
            }
            {...(readOnly ? { draggable: false } : saved.dragListeners(index))}
          />
        ))}
        {images.map((picture, index) => {
          // There may be no address for a file yet. Its tile is then left out, although the file
          // is already part of the count.
          const address = addresses.get(picture);
          return (
            address && (
              <PictureTile
                key={address}
                src={address}
                alt={`Local image ${index + 1}`}
                removeLabel="移除"
                removeTestId="theme-picture-remove"
                badge={TEMPORARY_PICTURE_BADGE}
                disabled={readOnly}
                isDragged={unsaved.draggedIndex === index}
                isDropTarget={unsaved.dragOverIndex === index}
                onRemove={() => onLocalPicturesChange(images.filter((each) => each !== picture))}
                {...(readOnly ? { draggable: false } : unsaved.dragListeners(index))}
              />
            )
          );
        })}
        {pendingTiles.map(({ id }) => (
          <PendingImageTile key={id} />
        ))}
        {!readOnly && count < maxImages && (
          <button
            type="button"
            onClick={() => setPicking(true)}
            className="flex aspect-square cursor-pointer flex-col items-center justify-center gap-1 rounded-md border border-dashed border-edge text-xs text-muted transition-colors hover:bg-surface-hover hover:text-ink"
          >
            <Icon name="plus" className="text-base" />
            新增
          </button>
        )}
      </div>
      {isPicking && (
        <ImageUploaderModal
          maxImages={maxImages}
          currentCount={count}
          onPick={(picks) => {
            // Cuts off picks from the end if there are more than fit. With room for one, the first
            // of two picks is kept.
            const accepted = picks.slice(0, pictureRoom(maxImages, count));
            // If nothing fits, the parent is not called with an empty list.
            if (accepted.length > 0) onPicturesPicked(accepted);
          }}
          onClose={() => setPicking(false)}
        />
      )}
    </Label>
  );
}
