import type { MediaEditorTab } from '@velmora/core/media-editor/media-editor-tabs';
import type { MediaFileReader } from '@velmora/core/media-file/media-file-reader';
import type { MediaEditorContextValue } from './media-editor-context';
import type { MediaEditorPageHolder, PageStoresParts } from './page-stores';
import { createTabActions } from './tab-actions';

export interface MediaEditorPage {
  /** The value of the `MediaEditorContext`. */
  context: MediaEditorContextValue;
  /** Puts the page on screen. Returns what takes it off again. */
  show(): () => void;
}

export interface MediaEditorPageEnvironment extends Pick<PageStoresParts, 'http' | 'toast' | 'personId'> {
  reader: Pick<MediaFileReader, 'toFile'>;
}

/**
 * One visit of the media editor. What ends after the person has left it, such as a picture that is read for a card, must
 * not bring them back: `openTab` is called only while the page is on screen.
 */
export function createMediaEditorPage(
  holder: MediaEditorPageHolder,
  { http, toast, personId, reader }: MediaEditorPageEnvironment,
  openTab: (tab: MediaEditorTab) => void,
): MediaEditorPage {
  const stores = holder.storesFor({ http, toast, personId });
  let isShown = false;
  const openWhileShown = (tab: MediaEditorTab) => {
    if (isShown) openTab(tab);
  };
  return {
    context: {
      stores,
      openTab: openWhileShown,
      tabActions: createTabActions({ stores, openTab: openWhileShown, reader }),
    },
    show() {
      isShown = true;
      return () => {
        isShown = false;
      };
    },
  };
}
