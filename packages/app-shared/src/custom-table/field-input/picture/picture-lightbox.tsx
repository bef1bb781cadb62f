/*
 * Shows one picture of a list in a lightbox and lets the person step through the list in a circle.
 * The caller holds the index, and closing reports null to it.
 */
import type { FieldPicture } from '@velmora/core/custom-table/field-input/picture-values';
import { ImageLightbox } from '../../../conversation/attachments/image-lightbox';
import { useDrawnPicture } from '../../../conversation/text/use-drawn-picture';

interface PictureLightboxProps {
  pictures: readonly FieldPicture[];
  /** The index of the picture in the lightbox. Null while it is closed. */
  index: number | null;
  onIndex: (index: number | null) => void;
}

export function PictureLightbox({ pictures, index, onIndex }: PictureLightboxProps) {
  const drawn = useDrawnPicture();
  // An index past the end also renders nothing, for instance index 2 after the list has shrunk to
  // two pictures.
  if (index === null || !pictures[index]) return null;
  // Adding the length keeps the remainder from going negative. With three pictures, a step back
  // from 0 gives (0 - 1 + 3) % 3 = 2, and a step on from 2 gives 6 % 3 = 0.
  const step = (by: number) => onIndex((index + by + pictures.length) % pictures.length);
  return (
    <ImageLightbox
      pics={pictures.map(({ url, name = '' }) => ({ url: drawn(url), name }))}
      index={index}
      onClose={() => onIndex(null)}
      onPrevious={() => step(-1)}
      onNext={() => step(1)}
    />
  );
}
