import type { AssetPickRequest } from '../../asset-picker/asset-pick-request';
import { movedItems } from '../../drag/drag-list';
import { isFilledText } from '../../text/is-filled-text';
import { isPlainRecord } from '../../value/is-plain-record';
import type { Asset } from '../../media-editor/asset/asset';
import { fileNameOfAddress } from '../../media-file/file-words';
import { isImageFile, type PickedFileKind } from '../../media-file/picture-file-kinds';
import type { CustomTableField } from '../field/custom-table-field';

type PictureField = Pick<CustomTableField, 'is_multiple'>;

/** A picture in the value of a 圖片 field. */
export interface FieldPicture {
  url: string;
  thumbUrl?: string;
  name?: string;
}

/** The most pictures that a field of many values holds. */
export const MOST_FIELD_PICTURES = 20;

/** The types of the stored pictures that may be picked. */
export const PICTURE_FIELD_TYPES = [
  'image/jpeg',
  'image/png',
  'image/gif',
  'image/webp',
  'image/bmp',
  'image/svg+xml',
];

/** A new file may be any picture: one that the site does not take is saved again as a JPEG. */
export const isPictureFieldFile = (file: PickedFileKind): boolean => isImageFile(file);

export const pictureFieldRefusal = (name: string): string => `「${name}」無法加入，請選擇其他圖片`;

export const TOO_MANY_FIELD_PICTURES = `最多 ${MOST_FIELD_PICTURES} 張圖片`;

/** What the field asks of the asset picker. `heldCount` counts the uploads on their way as well. */
export function picturePickRequest({ is_multiple }: PictureField, heldCount: number): AssetPickRequest {
  const asked = { words: 'picture', kinds: ['image'], pictureTypes: PICTURE_FIELD_TYPES } as const;
  if (!is_multiple) return { ...asked, most: 1, room: 1 };
  const room = Math.max(0, MOST_FIELD_PICTURES - heldCount);
  return { ...asked, most: room, room, held: { count: heldCount, most: MOST_FIELD_PICTURES } };
}

export const pickedPictures = (field: PictureField, value: unknown): FieldPicture[] =>
  entriesOf(field, value).map(({ picture }) => picture);

/** The picture itself, not its thumbnail. */
export const pictureOriginalFile = ({ url, name }: FieldPicture): { address: string; name: string } => ({
  address: url,
  name: name ?? fileNameOfAddress(url),
});

/** The picture of one item of a pick that is done: of an asset from `picked`, or of a file that was uploaded. */
export function pictureOfItem(
  item: { assetId: string | null; url: string | null; name: string },
  picked: ReadonlyMap<string, Asset>,
): FieldPicture | null {
  const asset = item.assetId === null ? undefined : picked.get(item.assetId);
  const url = asset?.original_url ?? asset?.image_url ?? item.url;
  if (!url) return null;
  return {
    url,
    ...(asset?.thumb_url && { thumbUrl: asset.thumb_url }),
    ...(item.name && { name: item.name }),
  };
}

/** In a field of one value the last new picture takes the place of the old one. */
export function valueAfterAdd(
  field: PictureField,
  value: unknown,
  pictures: readonly FieldPicture[],
): unknown {
  return field.is_multiple ? [...storedIn(field, value), ...pictures] : (pictures.at(-1) ?? value);
}

/** Null when the picture stays where it is. */
export const valueAfterMove = (
  field: PictureField,
  value: unknown,
  from: number,
  to: number,
): unknown[] | null => movedItems(storedIn(field, value), from, to);

export function valueAfterRemove(field: PictureField, value: unknown, index: number): unknown[] | null {
  const left = storedIn(field, value).toSpliced(index, 1);
  return left.length > 0 ? left : null;
}

/** Each picture as it is stored, with whatever the site keeps beside its address. */
const storedIn = (field: PictureField, value: unknown) => entriesOf(field, value).map(({ stored }) => stored);

function entriesOf({ is_multiple }: PictureField, value: unknown) {
  const entries = [value].flat().flatMap((stored: unknown) => {
    const picture = pictureIn(stored);
    return picture ? [{ stored, picture }] : [];
  });
  return is_multiple ? entries : entries.slice(0, 1);
}

function pictureIn(stored: unknown): FieldPicture | null {
  if (isFilledText(stored)) return { url: stored };
  if (!isPlainRecord(stored) || !isFilledText(stored.url)) return null;
  const { url, thumbUrl, name } = stored;
  return { url, ...(isFilledText(thumbUrl) && { thumbUrl }), ...(isFilledText(name) && { name }) };
}
