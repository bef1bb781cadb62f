import { waitForSite } from '@velmora/core/http/check-site';
import type { HttpClient } from '@velmora/core/http/http-client';
import { logError } from '@velmora/core/http/log-error';
import {
  type SmartFill,
  smartFill,
  smartFillFailureWords,
} from '@velmora/core/media-editor/image-editor/smart-fill-requests';

export interface PictureFill {
  /** The part of the picture that is changed, and its mask, as base64 without a prefix. */
  picture: string;
  mask: string;
  prompt: string;
}

/** `message` is shown to the person. Only a result with an address can be added as a layer. */
export type FillOutcome = { filled: SmartFill & { assetUrl: string } } | { message: string };

const NOT_KEPT = '圖片修好了，但沒能存起來，請再試一次';

/**
 * Never rejects. If the person has closed the window before the request could be sent, `isWanted` returns false, and
 * nothing is sent or paid.
 */
export async function fillPicture(
  http: HttpClient,
  { picture, mask, prompt }: PictureFill,
  isWanted: () => boolean,
): Promise<FillOutcome> {
  const words = prompt.trim();
  try {
    await waitForSite(http);
    if (!isWanted()) return { message: '' };
    const fill = await smartFill(http, { image: picture, mask, ...(words && { prompt: words }) });
    if ('message' in fill) return fill;
    const { assetUrl, image } = fill;
    return assetUrl === null ? { message: NOT_KEPT } : { filled: { assetUrl, image } };
  } catch (error) {
    logError('Failed to fill a picture:', error);
    return { message: smartFillFailureWords(error) };
  }
}
