import { isRecord } from '../value/is-record';
import { parsedJson } from '../json/parsed-json';

/** The body of the 426 that the site sends to a build that it no longer supports. */
export interface UpdateRequiredAnswer {
  message: string;
  updateUrl: string | null;
  minimumBuild: number | null;
}

/** Used if the message in the response cannot be read. */
export const UPDATE_REQUIRED_FALLBACK_MESSAGE = '目前的版本已不再支援，請更新到最新版本後再使用。';

export function fallbackUpdateRequiredAnswer(updateUrl: string | null): UpdateRequiredAnswer {
  return { message: UPDATE_REQUIRED_FALLBACK_MESSAGE, updateUrl, minimumBuild: null };
}

export function readUpdateRequiredAnswer(
  body: string,
  fallbackUpdateUrl: string | null,
): UpdateRequiredAnswer {
  const answer = parsedJson(body);
  if (!isRecord(answer) || typeof answer.message !== 'string') {
    return fallbackUpdateRequiredAnswer(fallbackUpdateUrl);
  }
  const { message, updateUrl, minimumBuild } = answer;
  return {
    message,
    updateUrl: typeof updateUrl === 'string' && updateUrl.trim() !== '' ? updateUrl : null,
    minimumBuild: typeof minimumBuild === 'number' ? minimumBuild : null,
  };
}

/** A response that is made on the device and looks like that of the site. */
export function updateRequiredResponse(answer: UpdateRequiredAnswer): Response {
  return new Response(JSON.stringify(answer), {
    status: 426,
    headers: { 'Content-Type': 'application/json' },
  });
}
