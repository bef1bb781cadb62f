import { TrashedRowBox } from '@velmora/app-shared/custom-data-modal/dialogs/trashed-row-box';
import type { ViewSettingBox } from '@velmora/app-shared/table-view/use-view-setting-box';
import type { CalendarView } from '@velmora/core/table-view/table-view';
import { useTrashedRow } from '@velmora/hooks/custom-data/trashed-row-box';
import { useCalendar } from '../calendar-context';
import { CalendarViewBoxHost } from '../view-box/calendar-view-box-host';
import { CalendarViewMakingHost } from '../view-box/calendar-view-making-host';
import type { CalendarMaking } from '../view-box/use-calendar-making';
import { ChooseCalendar } from './choose-calendar';
import { OpenRow } from './open-row';

interface CalendarOverlaysProps {
  viewBox: ViewSettingBox<CalendarView>;
  newView: CalendarMaking;
}

/** Every box that stands over the calendar. */
export function CalendarOverlays({ viewBox, newView }: CalendarOverlaysProps) {
  return (
    <>
      <CalendarViewBoxHost {...viewBox} />
      <CalendarViewMakingHost {...newView} />
      <OpenTrashedRow />
      <OpenRow />
      <ChooseCalendar />
    </>
  );
}

function OpenTrashedRow() {
  const { trashedBox } = useCalendar().stores;
  const row = useTrashedRow(trashedBox);
  const { close, restore, forceDelete } = trashedBox.getState();
  return row && <TrashedRowBox row={row} onClose={close} onRestore={restore} onForceDelete={forceDelete} />;
}
