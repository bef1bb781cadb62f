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

/** The highest number of pictures in a field with several values. */
export const MOST_FIELD_PICTURES = 20;

/** The types of assets that can be chosen. The site accepts only these. */
const PICTURE_FIELD_TYPES = [
  'image/jpeg',
  'image/png',
  'image/gif',
  'image/webp',
  'image/bmp',
  'image/svg+xml',
];

/** A new file may be any picture, because other types are converted to JPEG. */
export const isPictureFieldFile = (file: PickedFileKind): boolean => isImageFile(file);

export const pictureFieldRefusal = (name: string): string => `「${name}」無法加入，請選擇其他圖片`;

export const TOO_MANY_FIELD_PICTURES = `最多 ${MOST_FIELD_PICTURES} 張圖片`;

/** The options for opening the asset picker. `heldCount` includes pictures that are still being uploaded. */
export function picturePickRequest({ is_multiple }: PictureField, heldCount: number): AssetPickRequest {
  const asked = { words: 'picture', kinds: ['image'], pictureTypes: PICTURE_FIELD_TYPES } as const;
  if (!is_multiple) return { ...asked, most: 1, room: 1 };
  const room = Math.max(0, MOST_FIELD_PICTURES - heldCount);
  return { ...asked, most: room, room, held: { count: heldCount, most: MOST_FIELD_PICTURES } };
}

export const pickedPictures = (field: PictureField, value: unknown): FieldPicture[] =>
  entriesOf(field, value).map(({ picture }) => picture);

/** The address of the full picture, not of its thumbnail. */
export const pictureOriginalFile = ({ url, name }: FieldPicture): { address: string; name: string } => ({
  address: url,
  name: name ?? fileNameOfAddress(url),
});

/** The picture for one picked item: an asset from `picked`, or an uploaded file. */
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

/** In a field with a single value, the last new picture replaces the old one. */
export function valueAfterAdd(
  field: PictureField,
  value: unknown,
  pictures: readonly FieldPicture[],
): unknown {
  return field.is_multiple ? [...storedIn(field, value), ...pictures] : (pictures.at(-1) ?? value);
}

/** Null if the picture does not move. */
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

/** Each picture with all data that the site stores for it. */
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
