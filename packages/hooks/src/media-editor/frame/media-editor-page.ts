/*
 * Joins the stores that the holder keeps from one visit to the next with the tab actions and the
 * `openTab` of the current visit.
 */
import type { MediaFileReader } from '@velmora/core/media-file/media-file-reader';
import type { MediaEditorContextValue, OpenTab } from './media-editor-context';
import type { MediaEditorPageHolder, PageStoresParts } from './page-stores';
import { createTabActions } from './tab-actions';

export interface MediaEditorPageParts extends Pick<PageStoresParts, 'http' | 'toast' | 'personId'> {
  reader: Pick<MediaFileReader, 'toFile'>;
}

/** Creates the value of `MediaEditorContext` for one visit of the media editor. */
export function createMediaEditorPage(
  holder: MediaEditorPageHolder,
  { http, toast, personId, reader }: MediaEditorPageParts,
  openTab: OpenTab,
): MediaEditorContextValue {
  // The holder throws if it already has stores for another client or toast service, so both must
  // stay the same objects between visits.
  const stores = holder.storesFor({ http, toast, personId });
  return { stores, openTab, tabActions: createTabActions({ stores, openTab, reader }) };
}
