import type { HttpClient } from '@velmora/core/http/http-client';
import { logError } from '@velmora/core/http/log-error';
import { untilAnswered } from '@velmora/core/http/until-answered';
import type { Asset } from '@velmora/core/media-editor/asset/asset';
import { keepAsset } from '@velmora/core/media-editor/asset/asset-requests';
import { systemTimers, type Timers } from '@velmora/core/time/timers';

/**
 * Makes an asset permanent that is used in a document, a row or a design. These only contain the addresses of their
 * pictures, and the site deletes temporary assets after seven days. So without a connection, this is tried again until
 * the site responds. Returns null if the site refuses, and never rejects.
 */
export async function keepUsedAsset(
  http: HttpClient,
  id: string,
  timers: Pick<Timers, 'after'> = systemTimers,
): Promise<Asset | null> {
  try {
    return await untilAnswered(() => keepAsset(http, id), { tries: Infinity, timers });
  } catch (error) {
    logError('Failed to keep an asset that is used:', error);
    return null;
  }
}
