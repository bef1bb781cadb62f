import { calendarSharePath } from '@velmora/core/calendar/calendar-share';
import type { HttpClient } from '@velmora/core/http/http-client';
import type { CalendarView } from '@velmora/core/table-view/table-view';
import { saveCalendarViewSlug } from '@velmora/core/table-view/view-requests';
import { useEffect } from 'react';
import { useCustomLink } from '../sharing/use-custom-link';

export interface CalendarShareLink {
  /** Returns the complete address of the Share Page. */
  address(origin: string): string;
  /** The saved link. */
  slug: string | null;
  draft: string;
  type(text: string): void;
  /** Saves what was typed without waiting. */
  end(): void;
  error: string | null;
  /** Resolves to false if the site has refused the last text. */
  settle(): Promise<boolean>;
}

/** The Custom Link of a calendar's Share Page. It is saved while the person is typing. */
export function useCalendarShareLink({
  view,
  http,
  onLinked,
}: {
  view: Pick<CalendarView, 'id' | 'slug'>;
  http: HttpClient;
  /** Also called after the panel was closed. */
  onLinked(slug: string | null): void;
}): CalendarShareLink {
  const { id, slug } = view;
  const { saved, draft, type, save, error, follow, settle } = useCustomLink(
    slug,
    async (typed) => {
      const stored = await saveCalendarViewSlug(http, id, typed);
      onLinked(stored);
      return stored;
    },
    () => {},
  );
  useEffect(() => follow(slug), [follow, slug]);

  const savedSlug = saved || null;
  return {
    address: (origin) => origin + calendarSharePath({ id, slug: savedSlug }),
    slug: savedSlug,
    draft,
    type,
    end: save,
    error,
    settle,
  };
}
