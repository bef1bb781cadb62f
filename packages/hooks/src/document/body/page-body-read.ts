/*
 * Reads a page's body through the shared body read. Each load asks the page's own source, and a
 * failed read is logged with the page's id before the caller's optional callback runs.
 */
import type { PageBodySource } from '@velmora/core/document/page-body-source';
import type { LoadedPageBody } from '@velmora/core/document/page-requests';
import { type BodyReadParts, createBodyRead } from '../../live-body/body-read';

export const BODY_NOT_LOADED =
  '[document] the page body did not load; it is read again after a wait, or once the connection is back:';

export interface PageBodyReadParts extends Omit<BodyReadParts, 'onFailed'> {
  pageId: string;
  body: Pick<PageBodySource, 'load'>;
  onFailed?(): void;
}

export interface PageBodyRead {
  load(): Promise<LoadedPageBody>;
  stop(): void;
}

export function createPageBodyRead({ pageId, body, onFailed, ...parts }: PageBodyReadParts): PageBodyRead {
  const read = createBodyRead({
    ...parts,
    // It stands after the spread, so it is the handler that the shared read gets.
    onFailed(error) {
      console.warn(BODY_NOT_LOADED, pageId, error);
      onFailed?.();
    },
  });
  return { load: () => read.load(() => body.load()), stop: read.stop };
}
