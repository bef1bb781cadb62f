/*
 * Draws one picture as a square button with a right-click menu for downloading, and holds the look
 * that picture tiles share. It loads the thumbnail if there is one and the full picture otherwise.
 */
import { cn } from '@velmora/core/look/cn';
import type { FieldPicture } from '@velmora/core/custom-table/field-input/picture-values';
import { useDrawnPicture } from '../../../conversation/text/use-drawn-picture';
import { usePictureDownloadMenu } from './use-picture-download-menu';

export const PICTURE_ROW_CLASS = 'flex flex-wrap items-center gap-2';

/**
 * The editor uses this for its upload tiles and plus button too, so they stay as large as the
 * pictures beside them.
 */
export const tileSizeClass = (inGrid: boolean): string => (inGrid ? 'size-7' : 'size-16');

interface PictureThumbProps {
  picture: FieldPicture;
  /** Describes what a press does. */
  label: string;
  inGrid: boolean;
  onPress: () => void;
}

export function PictureThumb({ picture, label, inGrid, onPress }: PictureThumbProps) {
  const drawn = useDrawnPicture();
  // The menu is rendered beside the button and not inside it. As a child, its clicks would bubble
  // through React to the button and also trigger onPress.
  const { openMenu, menu } = usePictureDownloadMenu(picture);
  return (
    <>
      <button
        type="button"
        aria-label={label}
        onClick={() => onPress()}
        onContextMenu={openMenu}
        className={cn(
          'relative block shrink-0 cursor-pointer overflow-hidden rounded-md bg-surface after:absolute after:inset-0 after:rounded-md after:border after:border-ink/10 hover:after:bg-surface-hover',
          tileSizeClass(inGrid),
        )}
      >
        <img
          src={drawn(picture.thumbUrl ?? picture.url)}
          alt={picture.name ?? ''}
          loading="lazy"
          decoding="async"
          draggable={false}
          className="size-full object-cover"
        />
      </button>
      {menu}
    </>
  );
}
