import { call } from '../../http/endpoint';
import type { HttpClient } from '../../http/http-client';
import { failureOf } from '../../http/request-failures';
import { type Asset, type AssetKind, toAsset } from './asset';
import {
  type AssetPageMeta,
  deleteAssetEndpoint,
  keepAssetEndpoint,
  listAssetsEndpoint,
  readAssetEndpoint,
} from './asset-endpoints';
import { placeInFavoriteEndpoint } from '../favorite/favorite-endpoints';

export const ASSETS_PER_PAGE = 30;

export interface AssetPage {
  data: Asset[];
  meta: AssetPageMeta;
}

/** What narrows a list besides its filter and its one kind. */
export interface AssetReads {
  kinds?: readonly AssetKind[];
  /** The site lists file assets only when asked to. */
  withFiles?: boolean;
  imageTypes?: readonly string[];
  fileTypes?: readonly string[];
}

export interface AssetListParams extends AssetReads {
  page?: number;
  perPage?: number;
  /** "all", "uncategorized", "temporary" or a favourite's id. */
  filter?: string;
  type?: AssetKind | null;
}

export async function readAssets(http: HttpClient, params: AssetListParams = {}): Promise<AssetPage> {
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
  const { data, meta } = await call(http, listAssetsEndpoint, {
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
  });
  return { data: data.map(toAsset), meta };
}

export async function readAsset(http: HttpClient, id: string): Promise<Asset> {
  return toAsset((await call(http, readAssetEndpoint, { params: { id } })).data);
}

/** Makes a temporary asset permanent. */
export async function keepAsset(http: HttpClient, id: string): Promise<Asset> {
  return toAsset((await call(http, keepAssetEndpoint, { params: { id } })).data);
}

/** Another window may have deleted it. While a message or a page still shows it, the site refuses to do so again. */
export function deleteAsset(http: HttpClient, id: string): Promise<void> {
  return call(http, deleteAssetEndpoint, { params: { id }, look: () => isGone(http, id) });
}

async function isGone(http: HttpClient, id: string): Promise<boolean> {
  try {
    const { access, is_site_wide } = await readAsset(http, id);
    // A deleted asset can still be read while a message or a page shows it, but it is in nobody's list.
    return !access?.group && !is_site_wide;
  } catch (error) {
    return failureOf(error)?.status === 404;
  }
}

/** Puts the asset into a favourite, or with null takes it out of the one it is in. */
export async function placeAsset(
  http: HttpClient,
  assetId: string,
  favoriteId: string | null,
): Promise<Asset> {
  // Taking out is a request to the favourite that loses the asset, so that one has to be looked up first.
  const id = favoriteId ?? (await readAsset(http, assetId)).ai_image_favorite_id;
  if (id !== null) {
    const body = { asset_id: assetId, inside: favoriteId !== null };
    await call(http, placeInFavoriteEndpoint, { params: { id }, body });
  }
  return readAsset(http, assetId);
}
