import { cn } from '@velmora/core/look/cn';
import { APP_LIST_BACKGROUND } from '@velmora/core/layout/app-backgrounds';
import type { ReactNode } from 'react';
import type { SettingsListNavigation } from './use-settings-list-navigation';

export interface SettingsListView {
  list: ReactNode;
  /** Shown in the lower right corner of the list. */
  createButton?: ReactNode;
  panel: ReactNode;
  overlays?: ReactNode;
}

/**
 * A list beside the panel of its open row. Below a width of 48rem, only one of the two is shown. This depends on the
 * width of this element and not of the window, because the Navigation Rail and the settings sidebar need half of a
 * small window.
 */
export function SettingsListPanel({
  view,
  navigation: { frame, creating, mobileListOpen },
}: {
  view: SettingsListView;
  navigation: SettingsListNavigation;
}) {
  const showsPanel = (frame.page.rowId !== null || creating) && !mobileListOpen;
  return (
    <div className="@container flex h-full min-h-0">
      <div
        data-test="settings-list-column"
        className={cn(
          APP_LIST_BACKGROUND,
          'relative w-full shrink-0 border-line @3xl:w-80 @3xl:border-r',
          showsPanel && '@max-3xl:hidden',
        )}
      >
        <div className="h-full overflow-y-auto">{view.list}</div>
        {view.createButton && <div className="absolute right-4 bottom-4 flex">{view.createButton}</div>}
      </div>
      <div
        data-test="settings-list-panel"
        className={cn('flex min-w-0 flex-1 flex-col', !showsPanel && '@max-3xl:hidden')}
      >
        {view.panel}
      </div>
      {view.overlays}
    </div>
  );
}
