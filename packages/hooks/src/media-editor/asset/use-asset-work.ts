/*
 * Gathers stores, the HTTP client and platform services from two contexts into one AssetWork for
 * the calling component.
 */
import { useMemo } from 'react';
import { useFileUpload, usePictureWork } from '../../platform/platform-context';
import { useMediaEditor } from '../frame/media-editor-context';
import { type AssetWork, createAssetWork } from './asset-work';

/** Returns what the functions that change assets and favourites need. */
export function useAssetWork(): AssetWork {
  const { assets, favorites, selection, http, notify: say } = useMediaEditor().stores;
  const pictureWork = usePictureWork();
  const fileUpload = useFileUpload();
  // Keeps the same object between renders until one of the seven values changes.
  return useMemo(
    () => createAssetWork({ assets, favorites, selection, http, say, pictureWork, fileUpload }),
    [assets, favorites, selection, http, say, pictureWork, fileUpload],
  );
}
