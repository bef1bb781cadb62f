import type { HttpClient } from '@velmora/core/http/http-client';
import { mayHaveBeenDone } from '@velmora/core/http/request-failures';
import { untilAnswered } from '@velmora/core/http/until-answered';
import {
  type SmartFill,
  smartFill,
  smartFillFailureWords,
  type SmartFillRequest,
} from '@velmora/core/media-editor/image-editor/smart-fill-requests';
import { systemTimers, type Timers } from '@velmora/core/time/timers';
import { withKeyOfLostMake } from '../make/lost-make';

export interface PictureFill {
  /** The part of the picture that is changed, and its mask, as base64 without a prefix. */
  picture: string;
  mask: string;
  prompt: string;
}

/** `message` is shown to the person. Only a result with an address can be added as a layer. */
export type FillOutcome = { filled: SmartFill & { assetUrl: string } } | { message: string };

const NOT_KEPT = '圖片修好了，但沒能存起來，請再試一次';

export interface PictureFillerParts {
  http: HttpClient;
  /** Whether the person still waits for the result. */
  isWanted?(): boolean;
  timers?: Pick<Timers, 'after'>;
}

/** Created each time the 智慧填補 dialog is opened. The returned function never rejects. */
export function createPictureFiller({
  http,
  isWanted = () => true,
  timers = systemTimers,
}: PictureFillerParts): (fill: PictureFill) => Promise<FillOutcome> {
  /**
   * After the dialog was closed, the pause before a retry never ends. Otherwise the site would charge for a result that
   * nobody sees.
   */
  const whileWanted: Pick<Timers, 'after'> = {
    after: (ms, work) =>
      timers.after(ms, () => {
        if (isWanted()) work();
      }),
  };
  /**
   * The last request that got no response. The site may have processed it, so asking for the same result sends it
   * again.
   */
  let lost: SmartFillRequest | null = null;

  return async ({ picture, mask, prompt }) => {
    const words = prompt.trim();
    const made = { image: picture, mask, ...(words && { prompt: words }), client_key: crypto.randomUUID() };
    const request = withKeyOfLostMake<SmartFillRequest>(made, lost);
    lost = null;
    try {
      const fill = await untilAnswered(() => smartFill(http, request), { timers: whileWanted });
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
