/*
 * Lays a map of dropped events, keyed by id, over the events that were read. The map belongs to
 * one `events` array and counts only while that same array is passed in, so a new read drops all
 * placements without an effect.
 */
import type { CalendarEvent } from '@velmora/core/calendar/calendar-event';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useMemo, useState } from 'react';

/** Keeps showing events where they were dropped until the events are read again. */
export function useMovedEvents(events: CalendarEvent[]) {
  const latest = useLatest(events);
  const [held, setHeld] = useState({ source: events, placed: new Map<string, CalendarEvent>() });
  // Compared by identity: a caller that builds a new array on each render would lose its
  // placements at once.
  const placed = held.source === events ? held.placed : null;

  const shown = useMemo(
    () => (placed?.size ? events.map((event) => placed.get(event.id) ?? event) : events),
    [events, placed],
  );
  const moves = useMemo(() => {
    const change = (id: string, event: CalendarEvent | null) => {
      const source = latest.read();
      setHeld((before) => {
        // Copied, because React skips a state that is the same object. Placements made for an
        // older array are left behind here.
        const next = new Map(before.source === source ? before.placed : []);
        if (event) next.set(id, event);
        else next.delete(id);
        return { source, placed: next };
      });
    };
    return {
      place: (event: CalendarEvent) => change(event.id, event),
      putBack: (eventId: string) => change(eventId, null),
    };
  }, [latest]);

  return { shown, ...moves };
}
