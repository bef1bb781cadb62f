/*
 * Opens the settings of a view from the address, and mirrors in `openBoxes` whether they are open.
 */
import { useAddressedViewBox } from '@velmora/app-shared/table-view/use-addressed-view-box';
import type { ViewSettingBox } from '@velmora/app-shared/table-view/use-view-setting-box';
import type { CalendarView } from '@velmora/core/table-view/table-view';
import type { CalendarStores } from '@velmora/hooks/calendar/calendar-stores';
import { useLayoutEffect } from 'react';

/** The settings of a view, which are open while the address names them. */
export function useCalendarViewBox(
  { openBoxes }: Pick<CalendarStores, 'openBoxes'>,
  homePath: () => string,
): ViewSettingBox<CalendarView> {
  const box = useAddressedViewBox('calendar', homePath);
  const isOpen = box.viewBeingEdited !== null;
  // The store is written in an effect, because a render must not change it. A layout effect runs
  // before the browser paints, so `viewBox` is already up to date when the box becomes visible.
  useLayoutEffect(() => openBoxes.setState({ viewBox: isOpen }), [openBoxes, isOpen]);
  return box;
}
