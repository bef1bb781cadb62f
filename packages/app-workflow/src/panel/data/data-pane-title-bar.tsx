/*
 * Draws the top bar of a data pane: the title, a mark for pinned data, the buttons for editing,
 * pinning and searching, and the switch between views. It keeps no state of its own. The parent
 * passes in what is pinned, searched and selected, and each press only calls back, so nothing
 * changes on screen until the parent passes new props. A missing callback removes its button,
 * whereas a false flag leaves the button visible but disabled.
 */
import { cn } from '@velmora/core/look/cn';
import {
  PIN_KEEPS_NO_FILES,
  type PANE_VIEWS,
  type PaneView,
} from '@velmora/core/workflow/node-data/pane-views';
import { Icon } from '@velmora/ui/button/icon';
import { IconButton } from '@velmora/ui/button/icon-button';
import { TooltipBox } from '@velmora/ui/tooltip/tooltip-box';
import { DATA_SEARCH_CLOSE, DATA_SEARCH_OPEN } from './data-pane-words';

export interface DataPaneTitleBarProps {
  title: string;
  pinned: boolean;
  /** True if the items have files, which are not pinned. */
  pinLeavesFiles: boolean;
  /** Both are false until the items are read, because there is nothing to pin or edit yet. */
  canPin: boolean;
  /**
   * Affects only the edit button; the pin button depends on canPin alone.
   */
  canType: boolean;
  onEdit?: (() => void) | undefined;
  /**
   * Decides whether the pin button exists at all, even for pinned data. With onUnpin but without
   * this, there is no button to unpin with.
   */
  onPin?: (() => void) | undefined;
  onUnpin?: (() => void) | undefined;
  /**
   * Also sets the search button's words, colour and expanded state, so it must follow the search
   * box that the parent shows.
   */
  searching: boolean;
  onSearch: () => void;
  /**
   * The buttons appear in this order. A view that is left out, such as the files of items that
   * have none, cannot be chosen.
   */
  views: readonly (typeof PANE_VIEWS)[number][];
  view: PaneView;
  onViewChange: (view: PaneView) => void;
}

export function DataPaneTitleBar(props: DataPaneTitleBarProps) {
  const { title, pinned, pinLeavesFiles, canPin, canType, onEdit, onPin, onUnpin } = props;
  const { searching, onSearch, views, view, onViewChange } = props;
  // Used as the button's label and its tip. If files would be left out, the tip adds a sentence
  // about that, but the label stays short.
  const pinWords = pinned ? '取消釘選' : '釘選這些資料';
  const searchWords = searching ? DATA_SEARCH_CLOSE : DATA_SEARCH_OPEN;
  // The outer div is the container that the 18rem rules measure. They cannot sit on that same
  // element, because a container query looks at an ancestor. In a pane 248 pixels wide, with the
  // usual root size of 16 pixels, the limit is 288, so the narrow spacing and the smaller title
  // apply.
  return (
    <TooltipBox>
      <div className="@container shrink-0">
        <div className="flex h-10 items-center gap-2 overflow-x-auto border-b border-line px-4 [scrollbar-width:none] @max-[18rem]:gap-0.5 @max-[18rem]:px-2">
          {/* If there is no room for the title, it wraps to a second line, which is clipped. Otherwise the last
              view, with the files, would be hidden. */}
          <h3 className="flex h-5 min-w-0 flex-wrap overflow-hidden leading-5 font-semibold whitespace-nowrap @max-[18rem]:text-xs/5">
            <span className="h-5 w-0" />
            {title}
          </h3>
          {pinned && (
            <span className="inline-flex shrink-0 items-center gap-1 text-xs text-warning-ink">
              <Icon name="pinFilled" />
              已釘選
            </span>
          )}
          <div className="ml-auto flex shrink-0 items-center gap-1">
            {onEdit && (
              <IconButton
                label="編輯輸出資料"
                data-tip="手動填寫輸出項目，儲存後會釘選。"
                disabled={!canType}
                onClick={onEdit}
              >
                <Icon name="pencil" />
              </IconButton>
            )}
            {onPin && (
              <IconButton
                label={pinWords}
                data-tip={pinLeavesFiles ? `${pinWords}。${PIN_KEEPS_NO_FILES}` : pinWords}
                disabled={!canPin}
                className={cn(pinned && 'text-warning')}
                onClick={pinned ? onUnpin : onPin}
              >
                <Icon name={pinned ? 'pinFilled' : 'pin'} />
              </IconButton>
            )}
            <IconButton
              label={searchWords}
              data-tip={searchWords}
              aria-expanded={searching}
              className={cn(searching && 'bg-primary-wash text-primary-ink')}
              onClick={onSearch}
            >
              <Icon name="search" />
            </IconButton>
            <div
              role="group"
              aria-label={`${title}的檢視`}
              className="flex h-7 items-center rounded-md bg-surface-press p-0.5"
            >
              {views.map(({ value, label }) => (
                <button
                  key={value}
                  type="button"
                  aria-pressed={value === view}
                  className={cn(
                    'flex h-6 cursor-pointer items-center rounded-sm px-2 text-xs whitespace-nowrap transition-colors @max-[18rem]:px-1',
                    value === view
                      ? 'bg-surface-3 text-ink shadow-sm dark:bg-surface-press'
                      : 'text-muted hover:text-ink',
                  )}
                  onClick={() => onViewChange(value)}
                >
                  {label}
                </button>
              ))}
            </div>
          </div>
        </div>
      </div>
    </TooltipBox>
  );
}
