import type { HttpClient } from '@velmora/core/http/http-client';
import { logError } from '@velmora/core/http/log-error';
import type { Asset } from '@velmora/core/media-editor/asset/asset';
import { keepAsset } from '@velmora/core/media-editor/asset/asset-requests';

/**
 * Makes an asset permanent that is used in a document, a row or a design. These only contain the addresses of their
 * pictures, and the site deletes temporary assets after seven days. So without a connection, this is tried again until
 * the site responds. Returns null if the site refuses, and never rejects.
 */
export async function keepUsedAsset(http: HttpClient, id: string): Promise<Asset | null> {
  try {
    return await keepAsset(http, id, { isPatient: true });
  } catch (error) {
    logError('Failed to keep an asset that is used:', error);
    return null;
  }
}
