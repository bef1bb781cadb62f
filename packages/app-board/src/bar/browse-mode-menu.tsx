/*
 * Shows two check rows for the look of the cards and writes each press straight into the browse
 * mode store of the board, which the rows read back.
 */
import { BarMenu } from '@velmora/app-shared/table-view/bar-menu';
import { BOARD_TOOLBAR_WORDS } from '@velmora/core/board/board-words';
import { useAutoHeight, usePreviewContent } from '@velmora/hooks/board/browse-mode-store';
import { CheckRow } from '@velmora/ui/form/choices/check-row';
import { useBoard } from '../board-context';

/** The 瀏覽方式 menu: how the cards look on this device. */
export function BrowseModeMenu() {
  const { browseMode } = useBoard().stores;
  // The values come through hooks so that the check marks follow the store, while the setters are
  // simply taken from its current state.
  const previewContent = usePreviewContent(browseMode);
  const autoHeight = useAutoHeight(browseMode);
  const { setPreviewContent, setAutoHeight } = browseMode.getState();
  // The group takes the ref and the key handler from BarMenu, which needs both to manage the
  // focus. With tabIndex -1 it can be focused by code but is skipped by the Tab key.
  return (
    <BarMenu
      icon="layout"
      label={BOARD_TOOLBAR_WORDS.browseMode}
      tip={BOARD_TOOLBAR_WORDS.browseMode}
      count={0}
      canDropWords
      className="w-56"
    >
      {(focus) => (
        <div
          ref={focus.holdMenu}
          role="group"
          aria-label={BOARD_TOOLBAR_WORDS.browseMode}
          tabIndex={-1}
          onKeyDown={focus.onMenuKeyDown}
          className="p-1 outline-none"
        >
          <CheckRow checked={previewContent} onCheckedChange={setPreviewContent}>
            {BOARD_TOOLBAR_WORDS.previewContent}
          </CheckRow>
          <CheckRow checked={autoHeight} onCheckedChange={setAutoHeight}>
            {BOARD_TOOLBAR_WORDS.autoHeight}
          </CheckRow>
        </div>
      )}
    </BarMenu>
  );
}
