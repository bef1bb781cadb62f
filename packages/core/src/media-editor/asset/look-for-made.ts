import type { Endpoint } from '../../http/endpoint';
import { findNew, lookSince } from '../../http/find-new';
import type { HttpClient } from '../../http/http-client';
import type { Asset } from './asset';
import { readAssets } from './asset-requests';

/**
 * The `look` of a paid request that generates pictures: the site stores them as new assets. They are found once all
 * `count` are there.
 */
export function lookForMadePictures<Answer>(
  http: HttpClient,
  create: Endpoint,
  { prompt, count }: { prompt: string; count: number },
  answerOf: (made: Asset[]) => Answer,
) {
  const read = async () =>
    (await readAssets(http, { type: 'image' })).data.filter(
      (asset) => asset.source !== 'upload' && (asset.prompt === '' || asset.prompt.includes(prompt)),
    );
  const readBefore = async () => new Set((await read()).map(({ id }) => id));
  return lookSince(readBefore, async (before) => {
    const made = (await read()).filter(({ id }) => !before.has(id));
    if (made.length < count) return null;
    const found = made.slice(0, count).flatMap(() => findNew(create, made, before, () => true) ?? []);
    return found.length === count ? answerOf(found) : null;
  });
}
