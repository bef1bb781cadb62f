import type { Endpoint } from '../../http/endpoint';
import { findNew } from '../../http/find-new';
import type { HttpClient } from '../../http/http-client';
import type { Asset } from './asset';
import { readAssets } from './asset-requests';

/**
 * For the `look` of a paid request that generates pictures: the site stores them as new assets. Call it before the
 * request. Returns them once all `count` are there.
 */
export async function lookForMadePictures(
  http: HttpClient,
  create: Endpoint,
  { prompt, count }: { prompt: string; count: number },
): Promise<() => Promise<Asset[] | null>> {
  const read = async () =>
    (await readAssets(http, { type: 'image' })).data.filter(
      (asset) => asset.source !== 'upload' && (asset.prompt === '' || asset.prompt.includes(prompt)),
    );
  const before = new Set((await read()).map(({ id }) => id));
  return async () => {
    const made = (await read()).filter(({ id }) => !before.has(id));
    if (made.length < count) return null;
    const found = made.slice(0, count).flatMap(() => findNew(create, made, before, () => true) ?? []);
    return found.length === count ? found : null;
  };
}
