import type { MediaEditorTab } from '@velmora/core/media-editor/media-editor-tabs';
import { useEffect, useRef } from 'react';
import type { MediaEditorPageStores } from './media-editor-context';
import { assetsAgainOnMove, loadAssetsOfEveryKind, readOnOpening } from './opening-reads';

/** Reads what a visit needs, and tells the stores which tab is open. `tab` is null if none is visible. */
export function useMediaEditorFrame(stores: MediaEditorPageStores, tab: MediaEditorTab | null): void {
  useEffect(() => {
    let isDrawn = true;
    readOnOpening(
      stores,
      (...message) => (isDrawn ? stores.notify(...message) : () => {}),
      () => isDrawn,
    );
    return () => {
      isDrawn = false;
      stores.frame.getState().showTab(null);
    };
  }, [stores]);

  const seenTab = useRef(tab);
  // React runs the effects of a panel before those of the component around it, so the panel is ready when the stores
  // are told about its tab.
  useEffect(() => {
    stores.frame.getState().showTab(tab);
    if (assetsAgainOnMove(seenTab.current, tab)) void loadAssetsOfEveryKind(stores);
    seenTab.current = tab ?? seenTab.current;
  }, [stores, tab]);
}
