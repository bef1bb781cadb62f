/*
 * Draws the pictures of a field, as an editor or, when the field is read-only, as plain tiles. The
 * tiles are read from the raw value through pickedPictures. Pressing a tile stores its index, and
 * that one piece of state decides which picture the lightbox shows.
 */
import { useState } from 'react';
import { pickedPictures } from '@velmora/core/custom-table/field-input/picture-values';
import { pictureOpenLabel } from '@velmora/core/custom-table/field-input/picture-words';
import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import type { FieldKindProps } from '../field-input-props';
import { PictureEditor } from './picture-editor';
import { PictureLightbox } from './picture-lightbox';
import { PICTURE_ROW_CLASS, PictureThumb } from './picture-thumb';

/** The input of a 圖片 field. */
export function FieldPictureInput({ readonly, ...props }: FieldKindProps) {
  // Only the editor branch mounts the hooks for uploading, picking and dragging, so a read-only
  // field does not carry them.
  return readonly ? <PictureTiles {...props} /> : <PictureEditor {...props} />;
}

interface PictureTilesProps {
  field: CustomTableField;
  value: unknown;
  inGrid?: boolean;
}

/** The pictures of a read-only field. */
export function PictureTiles({ field, value, inGrid = false }: PictureTilesProps) {
  // Null keeps the lightbox closed. This hook must stay above the return for an empty field, or
  // the order of hooks would change when the first picture arrives.
  const [shownIndex, setShownIndex] = useState<number | null>(null);
  const pictures = pickedPictures(field, value);
  if (pictures.length === 0) return null;
  return (
    <div className={PICTURE_ROW_CLASS}>
      {pictures.map((picture, index) => (
        <PictureThumb
          key={index}
          picture={picture}
          label={pictureOpenLabel(picture, index)}
          inGrid={inGrid}
          onPress={() => setShownIndex(index)}
        />
      ))}
      <PictureLightbox pictures={pictures} index={shownIndex} onIndex={setShownIndex} />
    </div>
  );
}
