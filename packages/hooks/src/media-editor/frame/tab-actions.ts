/*
 * Carries a picture from one tab to another. For the image editor, the address is put into the
 * shared frame state. For the image workspace, the picture is first read as a file, then the tab
 * is opened, and last a card is filled with the file and the settings of a theme. `whenTabShown`
 * links the navigation to the frame store, which learns of the new tab from an effect after
 * drawing.
 */
import { logError } from '@velmora/core/http/log-error';
import { getThemeDefaults } from '@velmora/core/media-editor/image-workspace/card-theme';
import { mediaEditorAddress } from '@velmora/core/media-editor/media-editor-address';
import type { MediaEditorTab } from '@velmora/core/media-editor/media-editor-tabs';
import type { MediaFileReader } from '@velmora/core/media-file/media-file-reader';
import { atPress } from '@velmora/core/web/press/at-press';
import type { MediaEditorPageStores, OpenTab, TabActions } from './media-editor-context';
import type { MediaEditorStore } from './media-editor-store';

export interface TabActionParts {
  stores: Pick<MediaEditorPageStores, 'frame' | 'themes' | 'imageCards' | 'notify' | 'defaultModelId'>;
  openTab: OpenTab;
  reader: Pick<MediaFileReader, 'toFile'>;
}

export function createTabActions({ stores, openTab, reader }: TabActionParts): TabActions {
  const { frame, themes, imageCards, notify, defaultModelId } = stores;
  return {
    editImageInEditor(imageUrl) {
      if (imageUrl === '') return;
      void openTab('editor', () => frame.getState().holdImageForEditor(imageUrl));
    },

    // The default for `press` is evaluated at the call, before the first await, so it belongs to
    // the press that started the action.
    async designInWorkspace(imageUrl, serverThemeId, press = atPress()) {
      if (imageUrl === '') return;
      try {
        // The file is read before any navigation. If that fails, the person stays where they are
        // and gets the warning below.
        const picture = await reader.toFile(imageUrl, `reference-${Date.now()}.png`);
        const open = async () => {
          const hasMoved = await openTab('image');
          if (hasMoved) await whenTabShown(frame, 'image');
          return hasMoved;
        };
        const offer = { title: '圖片放進智能工作台了', to: mediaEditorAddress('image') };
        // Only an exact false ends the action, which is what `open` returns if the tab was not
        // opened. After any other result, the picture still gets its card.
        if ((await press.ifStillWaiting(open, offer)) === false) return;

        const listed = themes.getState().themes;
        // Cards use the local id of a theme, not the one of the server. A missing or unlisted
        // server id gives an empty `styleThemeId`.
        const theme = serverThemeId ? listed.find(({ serverId }) => serverId === serverThemeId) : undefined;
        const styleThemeId = theme?.id ?? '';
        const { isGlobal, ...settings } = getThemeDefaults(styleThemeId, listed, [], defaultModelId());
        const content = { styleThemeId, isUsingGlobalTheme: isGlobal, ...settings, localImages: [picture] };
        const { addWorkspace, reuseBlankOrAddWorkspace } = imageCards.getState();
        // If the person has gone on, they may be choosing the settings of the empty card, so that card is not used.
        if (press.isStillWaiting()) reuseBlankOrAddWorkspace(content);
        else addWorkspace(content, false);
      } catch (error) {
        logError('Failed to edit asset:', error);
        notify('編輯資源失敗', 'warning');
      }
    },
  };
}

/**
 * After a navigation to `tab`, waits until its panel is drawn. Also resolves if the person has opened another tab or
 * left the media editor.
 */
export function whenTabShown(frame: MediaEditorStore, tab: MediaEditorTab): Promise<void> {
  const { shownTab } = frame.getState();
  if (shownTab === tab || shownTab === null) return Promise.resolve();
  return new Promise((resolve) => {
    const stop = frame.subscribe((state, before) => {
      // The listener also runs for new counts or options, which must not end the wait.
      if (state.shownTab === before.shownTab) return;
      stop();
      resolve();
    });
  });
}
