import { invalid } from '../../../kit/refusal';
import type { Site } from '../../../kit/site';
import { kindOfType, sniffedType } from '../../asset/media-types';

/** The bytes of pictures that came as data URLs. Ends the request with a 422 if one is no picture. */
export const sentPictures = (urls: readonly string[]): { bytes: Buffer; type: string }[] =>
  urls.map((url) => {
    const bytes = Buffer.from(url.slice(url.indexOf(',') + 1), 'base64');
    const type = sniffedType(bytes);
    if (type === null || kindOfType(type) !== 'image') throw invalid({ images: ['不支援的圖片格式。'] });
    return { bytes, type };
  });

/** Returns the ids of the new files. */
export const storePictures = ({ files }: Site, urls: readonly string[]): string[] =>
  sentPictures(urls).map(({ bytes, type }) => files.put(bytes, { name: '參考圖片', type }).id);
