import { resetLocalTimeZone } from '@internationalized/date';
import { AddressedPage } from '@velmora/app-shared/table-view/addressed-page';
import { calendarZoneOf } from '@velmora/core/calendar/time-zones';
import { useCalendarSettings } from '@velmora/hooks/calendar/calendar-settings-store';
import { createCalendarStores } from '@velmora/hooks/calendar/calendar-stores';
import { useCurrentTimeZone } from '@velmora/hooks/platform/platform-context';
import { subscribeToClock } from '@velmora/hooks/shared/use-now';
import { useWorkspaceServices } from '@velmora/shell/services/workspace-services-context';
import { useEffect, useState } from 'react';
import { CalendarContext } from './calendar-context';
import { CalendarFrame } from './frame/calendar-frame';

/** The root component of the app. If the time zone or the first day of the week changes, the visit starts again. */
export default function CalendarApp() {
  const { timeZone, weekStart } = useCalendarSettings().settings;
  const device = useCurrentTimeZone();
  // If the computer's time zone changes, the events don't move while the person looks at them.
  const [deviceZone] = useState(() => device.zone());
  // The date library caches which time zone is the computer's, and calculates in that one with the native `Date`. After
  // a journey, `Date` uses another zone, so the events would move.
  useEffect(() => subscribeToClock(resetLocalTimeZone), []);
  const services = useWorkspaceServices();
  const socketId = () => services?.socket.current()?.socketId() ?? null;
  const zone = calendarZoneOf(timeZone, deviceZone);
  return (
    <AddressedPage
      key={`${zone}\0${weekStart}`}
      page="calendar"
      context={CalendarContext}
      createStores={(parts) => createCalendarStores({ ...parts, socketId, zone, weekStart })}
    >
      <CalendarFrame />
    </AddressedPage>
  );
}
