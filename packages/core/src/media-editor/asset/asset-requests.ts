import { call, type CallOptions } from '../../http/endpoint';
import type { HttpClient } from '../../http/http-client';
import { failureOf } from '../../http/request-failures';
import { type Asset, type AssetKind, toAsset } from './asset';
import { type AssetPageMeta, assetEndpoints } from './asset-endpoints';
import { favoriteEndpoints } from '../favorite/favorite-endpoints';

export const ASSETS_PER_PAGE = 30;

export interface AssetPage {
  data: Asset[];
  meta: AssetPageMeta;
}

/** Restrictions of the list besides its filter and type. */
export interface AssetReads {
  kinds?: readonly AssetKind[];
  /** The site lists file assets only if this is set. */
  withFiles?: boolean;
  imageTypes?: readonly string[];
  fileTypes?: readonly string[];
}

export interface AssetListParams extends AssetReads {
  page?: number;
  perPage?: number;
  /** "all", "uncategorized", "temporary" or the id of a favourite. */
  filter?: string;
  type?: AssetKind | null;
}

export async function readAssets(
  http: HttpClient,
  params: AssetListParams = {},
  options: Pick<CallOptions, 'isPatient'> = {},
): Promise<AssetPage> {
  const {
    page = 1,
    perPage = ASSETS_PER_PAGE,
    filter,
    type,
    kinds,
    withFiles,
    imageTypes,
    fileTypes,
  } = params;
  const { data, meta } = await call(http, assetEndpoints.list, {
    query: {
      page,
      per_page: perPage,
      filter: filter && filter !== 'all' ? filter : undefined,
      kind: type ?? undefined,
      kinds: kinds?.slice(),
      with_files: withFiles ? '1' : undefined,
      image_types: imageTypes?.slice(),
      file_types: fileTypes?.slice(),
    },
    ...options,
  });
  return { data: data.map(toAsset), meta };
}

export async function readAsset(http: HttpClient, id: string): Promise<Asset> {
  return toAsset((await call(http, assetEndpoints.read, { params: { id } })).data);
}

/** Makes a temporary asset permanent. */
export async function keepAsset(
  http: HttpClient,
  id: string,
  options: Pick<CallOptions, 'isPatient'> = {},
): Promise<Asset> {
  const look = async () => {
    const answer = await call(http, assetEndpoints.read, { params: { id } });
    return answer.data.is_permanent ? answer : null;
  };
  return toAsset((await call(http, assetEndpoints.keep, { params: { id }, look, ...options })).data);
}

/**
 * If the response is lost, checks whether the asset is gone, because the site may refuse a second request while a
 * message or a page still shows the asset.
 */
export function deleteAsset(http: HttpClient, id: string): Promise<void> {
  return call(http, assetEndpoints.delete, { params: { id }, look: () => isGone(http, id) });
}

async function isGone(http: HttpClient, id: string): Promise<boolean> {
  try {
    const { access, is_site_wide } = await readAsset(http, id);
    // A deleted asset can still be read while a message or a page shows it, but it is no longer in any list.
    return !access?.group && !is_site_wide;
  } catch (error) {
    return failureOf(error)?.status === 404;
  }
}

/**
 * Puts the asset into a favourite. With null, removes it from its present one. The requests go to different favourites,
 * so they are kept in order here. Returns the changed asset, or null if it could not be read afterwards.
 */
export function placeAsset(
  http: HttpClient,
  assetId: string,
  favoriteId: string | null,
): Promise<Asset | null> {
  const place = () => placeNow(http, assetId, favoriteId);
  return http.inTurn?.(`place of asset ${assetId}`, place) ?? place();
}

async function placeNow(http: HttpClient, assetId: string, favoriteId: string | null): Promise<Asset | null> {
  // An asset is removed by a request to its favourite, so that favourite must be found first.
  const id = favoriteId ?? (await readAsset(http, assetId)).ai_image_favorite_id;
  if (id !== null) {
    const body = { asset_id: assetId, inside: favoriteId !== null };
    const look = async () => (await readAsset(http, assetId)).ai_image_favorite_id === favoriteId;
    await call(http, favoriteEndpoints.place, { params: { id }, body, look });
  }
  return readAsset(http, assetId).catch(() => null);
}
