/*
 * Turns a request for pictures into temporary stored assets and takes the points for them. The
 * request is checked and priced first, then comes a pause of four seconds, then the drawing, and
 * the points are taken last, so a request refused on the way costs nothing. The prompt, the style,
 * the bytes of the sent pictures and the place in the batch make up the words that the drawing
 * follows from, so the same request gives the same pictures again.
 */
import { createHash } from 'node:crypto';
import type { ImageMakeRequest } from '@velmora/core/media-editor/image-workspace/image-make-endpoint';
import { invalid, refusal } from '../../../kit/refusal';
import type { Site } from '../../../kit/site';
import type { PersonRow } from '../../../shared/people';
import { chargePoints } from '../../../shared/points/point-charges';
import { POINT_PRICES } from '../../../shared/points/point-prices';
import type { StoredAsset } from '../../asset/rows';
import { MEDIA_OPTIONS } from '../options';
import { chargeOfMake, FAILING_WORD } from '../payment';
import { drawnPicture } from './drawn-picture';
import { sentPictures } from './sent-pictures';

export const MOST_PICTURES = 4;

/** Returns the new temporary assets. Ends the request with a 422, and charges nothing, if there are none. */
export async function makeImages(
  site: Site,
  person: PersonRow,
  request: ImageMakeRequest,
): Promise<StoredAsset[]> {
  // This only checks the request and works out the amount. Nothing is taken until the pictures
  // exist.
  const charge = chargeOf(site, person, request);
  await site.pause(4000);
  if (request.prompt.includes(FAILING_WORD)) {
    throw refusal(422, '模型做不出這張圖片，沒有扣點。換個說法再試一次。');
  }
  const assets = drawPictures(site, person.id, request);
  // Null means that a key pays, so no charge is recorded at all. A charge of 0 would still be
  // recorded.
  if (charge !== null) chargePoints(site, person.id, { kindLabel: '生成圖片', charge, model: request.model });
  return assets;
}

/** In thousandths of a point, or null if a key pays. Ends the request with a 422 if the pictures cannot be made. */
function chargeOf(site: Site, person: PersonRow, request: ImageMakeRequest): number | null {
  const { prompt, count, subject_images: pictures, credential_id: credentialId } = request;
  const model = MEDIA_OPTIONS.models.find(({ value }) => value === request.model);
  if (!model) throw invalid({ model: ['沒有這個模型。'] });
  // A sent subject picture can stand in for the prompt, but style pictures alone cannot.
  if (prompt === '' && pictures.length === 0) throw invalid({ prompt: ['請輸入提示詞。'] });
  if (count < 1 || count > MOST_PICTURES) throw invalid({ count: [`一次最多做 ${MOST_PICTURES} 張圖片。`] });
  if (pictures.length > model.max_images) {
    throw invalid({ subject_images: [`這個模型最多用 ${model.max_images} 張參考圖片。`] });
  }
  for (const [field, list, label] of [
    ['aspect_ratio', model.aspect_ratios, '比例'],
    ['quality', model.qualities, '圖片品質'],
    ['output_format', model.output_formats, '輸出格式'],
  ] as const) {
    const choices: { value: string }[] = list;
    // An empty list means that the model offers no such choice, so the value in the request is not
    // checked.
    if (choices.length > 0 && !choices.some(({ value }) => value === request[field])) {
      throw invalid({ [field]: [`這個模型沒有這個${label}。`] });
    }
  }
  const prices: Record<string, number> = POINT_PRICES.picture;
  return chargeOfMake(site, person, {
    points: count * (prices[model.qualities.length > 0 ? request.quality : '1K'] ?? prices['1K']!),
    tooFewWords: '點數不夠做這些圖片。',
    credentialKind: model.credential_kind,
    credentialId,
  });
}

function drawPictures(site: Site, personId: string, request: ImageMakeRequest): StoredAsset[] {
  const { prompt, style_prompt: style, style_images: styleImages, subject_images: subjects } = request;
  const pictures = createHash('sha256');
  // Style pictures are hashed before subject pictures, so their order counts. A sent file that is
  // no picture ends the request here, before an asset is made or a point is taken.
  for (const { bytes } of sentPictures([...styleImages, ...subjects])) pictures.update(bytes);
  const words = `${prompt}\n${style}\n${request.openai_quality}\n${pictures.digest('hex')}`;

  // The index is part of the words, so two pictures of one request differ: their words end in 0
  // and 1. The first picture of a batch of four is the same as that of a batch of one.
  return Array.from({ length: request.count }, (_, at) => {
    const { content, extension } = drawnPicture({
      words: `${words}\n${at}`,
      aspectRatio: request.aspect_ratio,
      quality: request.quality,
      format: request.output_format,
      isTransparent: request.background === 'transparent',
    });
    // The name is the start of the prompt, or 圖片 if the prompt is empty, as it may be when subject
    // pictures were sent.
    return site.services.assets.make({
      ownerId: personId,
      name: `${prompt.slice(0, 30) || '圖片'}.${extension}`,
      content,
      prompt: prompt || null,
      source: 'ai',
      themeId: request.theme_id ?? null,
      isPermanent: false,
    });
  });
}
