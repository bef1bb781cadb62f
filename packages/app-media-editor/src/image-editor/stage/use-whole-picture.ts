import { pictureSourceOf } from '@velmora/core/media-editor/image-editor/image-layer-rules';
import type { ImageLayer } from '@velmora/core/media-editor/image-editor/layer';
import { useMediaFiles } from '@velmora/hooks/media-file/use-media-files';
import { useEffect, useState } from 'react';
import { useEditor } from '../editor-context';
import { loadPicture } from './load-picture';
import { stagePicturesOf } from './stage-pictures';

export interface WholePicture {
  /** Null while it loads, and after it failed. */
  picture: HTMLImageElement | null;
  hasFailed: boolean;
}

const LOADING: WholePicture = { picture: null, hasFailed: false };

/**
 * The picture that a layer draws from, also when it shows only a part of it. The editor's stage shows it, so it is not
 * read from the site again, unless it failed there.
 */
export function useWholePicture(layer: ImageLayer): WholePicture {
  const { store } = useEditor();
  const mediaFiles = useMediaFiles();
  const address = pictureSourceOf(layer);
  const [read, setRead] = useState({ address, ...LOADING });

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
  }, [store, mediaFiles, address]);

  return read.address === address ? read : LOADING;
}
