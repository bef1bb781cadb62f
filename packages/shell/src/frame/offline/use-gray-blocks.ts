import { ALWAYS_ONLINE } from '@velmora/core/platform/always-online';
import type { Connectivity } from '@velmora/core/platform/platform-interfaces';
import { isSitePicture } from '@velmora/core/media-file/site-picture';
import { useEffect } from 'react';
import { startLate } from '../late-part/start-late';

export interface GrayBlocks {
  pictureAddresses: readonly string[];
  connectivity: Connectivity | undefined;
  onGrayBlock?(address: string): void;
}

/** Shows a plain gray area for every picture of the site that cannot be loaded, on all screens. */
export function useGrayBlocks({ pictureAddresses, connectivity, onGrayBlock }: GrayBlocks): void {
  // The dependencies are compared by identity, so an address array or callback created anew in
  // each render would run this effect again each time.
  useEffect(
    () =>
      startLate(import('@velmora/core/web/gray-blocks'), ({ watchGrayBlocks }) =>
        watchGrayBlocks({
          document,
          isSitePicture: (address) => isSitePicture(address, pictureAddresses),
          connectivity: connectivity ?? ALWAYS_ONLINE,
          onGray: onGrayBlock,
        }),
      ),
    [pictureAddresses, connectivity, onGrayBlock],
  );
}
