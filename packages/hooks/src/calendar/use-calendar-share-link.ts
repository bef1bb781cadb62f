import { calendarSharePath } from '@velmora/core/calendar/calendar-share';
import type { HttpClient } from '@velmora/core/http/http-client';
import type { CalendarView } from '@velmora/core/table-view/table-view';
import { saveCalendarViewSlug } from '@velmora/core/table-view/view-requests';
import { useEffect } from 'react';
import { useCustomLink, type CustomLinkView } from '../sharing/use-custom-link';

export interface CalendarShareLink extends CustomLinkView {
  /** Returns the complete address of the Share Page. */
  address(origin: string): string;
  /** The saved link. */
  slug: string | null;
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
  const link = useCustomLink(
    slug,
    async (typed) => {
      const stored = await saveCalendarViewSlug(http, id, typed);
      onLinked(stored);
      return stored;
    },
    () => {},
  );
  const { follow } = link;
  useEffect(() => follow(slug), [follow, slug]);

  const shared = { id, slug: link.saved || null };
  return { ...link, slug: shared.slug, address: (origin) => origin + calendarSharePath(shared) };
}
