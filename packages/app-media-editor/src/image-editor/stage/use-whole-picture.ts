import { pictureSourceOf } from '@velmora/core/media-editor/image-editor/image-layer-rules';
import type { ImageLayer } from '@velmora/core/media-editor/image-editor/layer';
import { useMediaFiles } from '@velmora/hooks/media-file/use-media-files';
import { useAgainWhenOnline } from '@velmora/hooks/shared/use-again-when-online';
import { useEffect, useState } from 'react';
import { useEditor } from '../editor-context';
import { loadPicture } from './load-picture';
import { stagePicturesOf } from './stage-pictures';

export interface WholePicture {
  /** Null while it loads, and if that failed. */
  picture: HTMLImageElement | null;
  hasFailed: boolean;
}

const LOADING: WholePicture = { picture: null, hasFailed: false };

/**
 * Returns the whole picture of a layer, even if only a part of it is shown. The editor's canvas has already loaded it,
 * so it is requested again only if that failed.
 */
export function useWholePicture(layer: ImageLayer): WholePicture {
  const { store } = useEditor();
  const mediaFiles = useMediaFiles();
  const address = pictureSourceOf(layer);
  const [read, setRead] = useState({ address, ...LOADING });
  const [tries, setTries] = useState(1);
  useAgainWhenOnline(read.hasFailed ? () => setTries(tries + 1) : undefined);

  useEffect(() => {
    let isWanted = true;
    const end = (picture: HTMLImageElement | null) => {
      if (isWanted) setRead({ address, picture, hasFailed: picture === null });
    };
    const onStage = stagePicturesOf(store);
    const loading =
      onStage && !onStage.hasFailed(address) ? onStage.whenLoaded(address) : loadPicture(mediaFiles, address);
    loading.then(end, () => end(null));
    return () => void (isWanted = false);
  }, [store, mediaFiles, address, tries]);

  return read.address === address ? read : LOADING;
}
