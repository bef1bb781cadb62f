import { createMediaFileReader, type MediaFileReader } from '@velmora/core/media-file/media-file-reader';
import { useMemo } from 'react';
import { useHttpClient } from '../http/http-client-context';
import { useSitePages } from '../platform/platform-context';

/** Reads pictures and clips that are stored on the site. */
export function useMediaFiles(): MediaFileReader {
  const http = useHttpClient();
  const origin = useSitePages().origin();
  return useMemo(
    () =>
      createMediaFileReader({
        http: () => http,
        fetch: (input, init) => fetch(input, init),
        origin,
        pageOrigin: location.origin,
      }),
    [http, origin],
  );
}
