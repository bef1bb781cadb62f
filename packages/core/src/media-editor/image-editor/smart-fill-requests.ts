import * as v from 'valibot';
import { call, endpoint } from '../../http/endpoint';
import { errorMessage } from '../../http/failure-lines';
import type { HttpClient } from '../../http/http-client';
import { isFilledText } from '../../text/is-filled-text';

/** The site refuses a longer prompt. */
export const SMART_FILL_PROMPT_MAX_LENGTH = 1000;

const smartFillBodyShape = v.object({
  /** The part of the picture to change, in base64 without a prefix. */
  image: v.string(),
  /** A mask of the same size, in which the painted area is white. */
  mask: v.string(),
  /** What to draw in the painted area. If missing, the site removes what is there. */
  prompt: v.optional(v.pipe(v.string(), v.maxLength(SMART_FILL_PROMPT_MAX_LENGTH))),
});
export type SmartFillRequest = v.InferOutput<typeof smartFillBodyShape>;

export const smartFillEndpoint = endpoint({
  method: 'POST',
  path: '/media-editor/api/images/smart-fill',
  body: smartFillBodyShape,
  whenLost: 'unsure',
  isLong: true,
  answer: v.object({
    success: v.fallback(v.boolean(), false),
    image: v.fallback(v.nullish(v.string()), null),
    /** Missing if the site filled the picture but could not store it as an asset. */
    asset_url: v.fallback(v.nullish(v.string()), null),
    message: v.fallback(v.nullish(v.string()), null),
  }),
});

export interface SmartFill {
  assetUrl: string | null;
  image: string;
}

export const FILL_FAILED = '智慧填補失敗，請再試一次';
const FILL_UNSURE =
  '連線中斷，不確定圖片修好了沒有。修好的圖片會在「資源」裡；再按一次可能會重做，並再扣一次點數。';

/** Returns a message for the person if the site did not fill the picture. */
export async function smartFill(
  http: HttpClient,
  body: SmartFillRequest,
): Promise<SmartFill | { message: string }> {
  const { success, image, asset_url, message } = await call(http, smartFillEndpoint, { body });
  if (!success || !image) return { message: message || '智慧填補失敗' };
  return { assetUrl: isFilledText(asset_url) ? asset_url : null, image };
}

export function smartFillFailureWords(error: unknown): string {
  return errorMessage(error, FILL_FAILED, FILL_UNSURE);
}
