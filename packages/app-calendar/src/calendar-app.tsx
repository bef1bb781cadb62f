import { useQueryClient } from '@tanstack/react-query';
import { readCalendarAddress } from '@velmora/core/calendar/calendar-address';
import { calendarZoneOf } from '@velmora/core/calendar/time-zones';
import type { WeekStart } from '@velmora/core/datetime/calendar-grid';
import { useCalendarSettings } from '@velmora/hooks/calendar/calendar-settings-store';
import { createCalendarStores } from '@velmora/hooks/calendar/calendar-stores';
import { rowWritesInTurnOf } from '@velmora/hooks/custom-data/row-saves/row-writes-in-turn';
import { useTableList } from '@velmora/hooks/custom-table/use-table-list';
import { useHttpClient } from '@velmora/hooks/http/http-client-context';
import { usePageServices } from '@velmora/hooks/page/page-services-context';
import { useCurrentTimeZone, useLocalMemory } from '@velmora/hooks/platform/platform-context';
import { useWorkspacePage } from '@velmora/shell/services/workspace-page-context';
import { useWorkspaceServices } from '@velmora/shell/services/workspace-services-context';
import { useState } from 'react';
import { Navigate, useLocation } from 'react-router';
import { CalendarContext, type Calendar } from './calendar-context';
import { CalendarFrame } from './frame/calendar-frame';

/** The app's entry. Another zone or another first day of the week begins the visit anew. */
export default function CalendarApp() {
  const { timeZone, weekStart } = useCalendarSettings().settings;
  const device = useCurrentTimeZone();
  // A computer that travels does not move the events under the reader's hands.
  const [deviceZone] = useState(() => device.zone());
  const [visit, setVisit] = useState(0);
  const zone = calendarZoneOf(timeZone, deviceZone);
  return (
    <CalendarAppIn
      key={`${zone}\0${weekStart}\0${visit}`}
      zone={zone}
      weekStart={weekStart}
      startAnew={() => setVisit(visit + 1)}
    />
  );
}

interface CalendarAppInProps extends Pick<Calendar, 'startAnew'> {
  zone: string;
  weekStart: WeekStart;
}

export function CalendarAppIn({ zone, weekStart, startAnew }: CalendarAppInProps) {
  const { pathname, search, hash } = useLocation();
  const services = useWorkspaceServices();
  const environment = {
    http: useHttpClient(),
    queryClient: useQueryClient(),
    tableList: useTableList(),
    memory: useLocalMemory(),
    writesInTurn: rowWritesInTurnOf(usePageServices()),
    currentUser: useWorkspacePage().pageData.currentUser,
    toast: services?.toast,
    socketId: () => services?.socket.current()?.socketId() ?? null,
    isOnline: () => services?.connectivity?.isOnline() ?? true,
    zone,
    weekStart,
  };
  const [calendar] = useState(() => ({ stores: createCalendarStores(environment), startAnew }));
  const path = readCalendarAddress(pathname);
  if (path.kind === 'none') return null;

  return (
    <CalendarContext value={calendar}>
      {path.kind === 'redirect' && <Navigate replace to={{ pathname: path.to, search, hash }} />}
      {/* Drawn during a redirect too, which would start the visit anew otherwise. */}
      <CalendarFrame />
    </CalendarContext>
  );
}
