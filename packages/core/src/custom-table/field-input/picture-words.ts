/*
 * Holds the button texts of a picture field and builds labels that tell its pictures apart.
 */
import type { FieldPicture } from './picture-values';

export const PICTURE_FIELD_WORDS = {
  pick: '選擇圖片',
  add: '加入圖片',
  download: '下載原圖',
};

/**
 * Positions start at 0, so an unnamed first picture is called `第 1 張圖片`.
 */
const nameOf = ({ name }: FieldPicture, index: number) => name ?? `第 ${index + 1} 張圖片`;

export const pictureOpenLabel = (picture: FieldPicture, index: number): string =>
  `放大 ${nameOf(picture, index)}`;
export const pictureReplaceLabel = (picture: FieldPicture, index: number): string =>
  `更換 ${nameOf(picture, index)}`;
export const pictureRemoveLabel = (picture: FieldPicture, index: number): string =>
  `移除 ${nameOf(picture, index)}`;
