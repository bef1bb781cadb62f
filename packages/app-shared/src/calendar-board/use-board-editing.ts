/*
 * Ties the board's data to one long-lived set of gestures and turns their state into props for the
 * grid. A press goes into the gestures, their store changes, and the hook renders again with what
 * is being moved, stretched or picked. Without `editing` no handlers are returned, so no gesture
 * can begin.
 */
import type { BoardDay } from '@velmora/core/calendar/board-weeks';
import type { CalendarEvent } from '@velmora/core/calendar/calendar-event';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { createBoardGestures, type BoardEditing } from './board-gestures';

interface BoardEditingOptions {
  editing: BoardEditing | undefined;
  zone: string;
  weeks: readonly (readonly BoardDay[])[];
  events: CalendarEvent[];
}

/**
 * One shared array, so that `pickedDays` keeps its identity between gestures and does not make the
 * memoised grid render again.
 */
const NO_DAYS: string[] = [];

/** The gestures that change the events. */
export function useBoardEditing({ editing, zone, weeks, events }: BoardEditingOptions) {
  const latest = useLatest({ editing, zone, weeks, events });
  const [gestures] = useState(() =>
    createBoardGestures(() => {
      // Called by the gestures when they need data, so they see the current weeks and not those of
      // the first render. Five weeks become 35 keys in calendar order.
      const { weeks: drawn, ...board } = latest.read();
      return { ...board, dayKeys: drawn.flat().map(({ key }) => key) };
    }),
  );
  // Returns `stop` without calling it, so it runs as the cleanup when the board goes away.
  useEffect(() => gestures.stop, [gestures]);
  const gesture = useStore(gestures.store, (state) => state.gesture);

  return {
    events,
    moving: gesture?.kind === 'move' ? gesture : null,
    stretched: gesture?.kind === 'stretch' ? gesture.event : null,
    pickedDays: gesture?.days ?? NO_DAYS,
    gesturing: gesture !== null && !(gesture.kind === 'pick' && !gesture.held),
    ...(editing && {
      onGridPointerDown: gestures.pressGrid,
      onBarPointerDown: gestures.pressBar,
      onGripPointerDown: gestures.pressGrip,
    }),
  };
}
