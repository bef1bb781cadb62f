import { hasSameJson } from '@velmora/core/has-same-json';
import type { HttpClient } from '@velmora/core/http/http-client';
import { mayHaveBeenDone } from '@velmora/core/http/request-failures';
import { untilAnswered } from '@velmora/core/http/until-answered';
import {
  type SmartFill,
  smartFill,
  smartFillFailureWords,
  type SmartFillRequest,
} from '@velmora/core/media-editor/image-editor/smart-fill-requests';
import type { Timers } from '@velmora/core/time/timers';

export interface PictureFill {
  /** The part to change and its mask, as base64 text without a prefix. */
  picture: string;
  mask: string;
  prompt: string;
}

/** `message` is shown to the person. A layer only takes a fill that has an address. */
export type FillOutcome = { filled: SmartFill & { assetUrl: string } } | { message: string };

const NOT_KEPT = '圖片修好了，但沒能存起來，請再試一次';

/** One for each opening of 智慧填補. What it returns never rejects. */
export function createPictureFiller({
  http,
  timers,
}: {
  http: HttpClient;
  timers?: Pick<Timers, 'after'>;
}): (fill: PictureFill) => Promise<FillOutcome> {
  /** The same fill again is the one that the site may have made already. */
  let lost: SmartFillRequest | null = null;

  return async ({ picture, mask, prompt }) => {
    const words = prompt.trim();
    const made = { image: picture, mask, ...(words && { prompt: words }), client_key: crypto.randomUUID() };
    const request = lost && hasSameJson({ ...made, client_key: lost.client_key }, lost) ? lost : made;
    lost = null;
    try {
      const fill = await untilAnswered(() => smartFill(http, request), { timers });
      if ('message' in fill) return fill;
      const { assetUrl, image } = fill;
      return assetUrl === null ? { message: NOT_KEPT } : { filled: { assetUrl, image } };
    } catch (error) {
      console.error('Failed to fill a picture:', error);
      if (mayHaveBeenDone(error)) lost = request;
      return { message: smartFillFailureWords(error) };
    }
  };
}
