import { fullSiteAddress } from '@velmora/core/platform/full-site-address';
import { useQueryClient } from '@tanstack/react-query';
import { CustomLinkField } from '@velmora/app-shared/sharing/custom-link-field';
import { ShareLink } from '@velmora/app-shared/sharing/share-link';
import { ViewPublicSection } from '@velmora/app-shared/table-view/view-box/sharing/view-public-section';
import { CALENDAR_SHARE_PREFIX } from '@velmora/core/calendar/calendar-share';
import { SHARE_TAB_WORDS } from '@velmora/core/sharing/share-words';
import type { CalendarView } from '@velmora/core/table-view/table-view';
import { useCalendarShareLink } from '@velmora/hooks/calendar/use-calendar-share-link';
import { useHttpClient } from '@velmora/hooks/http/http-client-context';
import { useSitePages } from '@velmora/hooks/platform/platform-context';
import { putViewInList } from '@velmora/hooks/table-view/view-list';
import { Label } from '@velmora/ui/form/label';
import { FormPaneTitle } from '@velmora/ui/tabs/form-rail';
import { createContext, useContext, useImperativeHandle, type RefObject } from 'react';

interface CalendarSharePanelProps {
  /** The name of the kind of view. */
  word: string;
  view: CalendarView;
  /** Called after the site has saved the change. */
  onPublished: (isPublic: boolean) => void;
  /** Opens the tab of this panel. */
  onShow: () => void;
}

/**
 * What the settings call when they are closed: `settle` saves the Custom Link, and resolves to false if the site
 * refuses it. `show` then opens the 分享 tab. Null while that tab is not mounted.
 */
export const ShareLinkContext = createContext<RefObject<{
  settle(): Promise<boolean>;
  show(): void;
} | null> | null>(null);

/** The 分享 tab in the settings of a calendar, which has its own Share Page. Changes are saved at once. */
export function CalendarSharePanel({ word, view, onPublished, onShow }: CalendarSharePanelProps) {
  const client = useQueryClient();
  const link = useCalendarShareLink({
    view,
    http: useHttpClient(),
    onLinked: (slug) => putViewInList(client, 'calendar', { id: view.id, slug }),
  });
  useImperativeHandle(useContext(ShareLinkContext), () => ({ settle: link.settle, show: onShow }));
  return (
    <div data-test="view-share-tab-body" className="flex flex-col gap-4">
      <FormPaneTitle>分享</FormPaneTitle>
      <Label label={SHARE_TAB_WORDS.externalLink}>
        <ShareLink link={link.address(fullSiteAddress(useSitePages(), ''))} />
      </Label>
      <CustomLinkField
        prefix={CALENDAR_SHARE_PREFIX}
        slug={link.slug}
        editable={view.can_edit}
        draft={link.draft}
        onType={link.type}
        onSave={link.save}
        error={link.error}
        testPrefix="table-share-slug"
      />
      <ViewPublicSection kind="calendar" word={word} view={view} onPublished={onPublished} />
    </div>
  );
}
