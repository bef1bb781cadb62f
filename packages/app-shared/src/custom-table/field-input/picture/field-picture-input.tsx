import type { FieldKindProps } from '../field-input-props';
import { PictureEditor } from './picture-editor';
import { PictureTiles } from './picture-tiles';

/** The input of a 圖片 field. */
export function FieldPictureInput({ readonly, ...props }: FieldKindProps) {
  return readonly ? <PictureTiles {...props} /> : <PictureEditor {...props} />;
}
