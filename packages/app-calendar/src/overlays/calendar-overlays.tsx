import { TrashedRowBox } from '@velmora/app-shared/custom-data-modal/dialogs/trashed-row-box';
import type { ViewSettingBox } from '@velmora/app-shared/table-view/use-view-setting-box';
import type { CalendarView } from '@velmora/core/table-view/table-view';
import { useTrashedRow } from '@velmora/hooks/custom-data/trashed-row-box';
import { useCalendar } from '../calendar-context';
import { CalendarViewBoxHost } from '../view-box/calendar-view-box-host';
import { ChooseCalendar } from './choose-calendar';
import { OpenRow } from './open-row';

/** Every box that stands over the calendar. */
export function CalendarOverlays({ viewBox }: { viewBox: ViewSettingBox<CalendarView> }) {
  return (
    <>
      <CalendarViewBoxHost {...viewBox} />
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
