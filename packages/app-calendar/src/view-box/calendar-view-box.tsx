/*
 * Builds the calendar's version of the shared `ViewBox`: an extension that adds the calendar's
 * picks and a 分享 tab, and a wrapper that settles the Custom Link before it closes. The wrapper
 * puts a ref in `ShareLinkContext`, the share panel fills it while it is mounted, and closing
 * reads it.
 */
import {
  ViewBox,
  type KindViewBoxProps,
  type ViewBoxExtension,
} from '@velmora/app-shared/table-view/view-box/view-box';
import { SHARE_TAB } from '@velmora/core/table-view/view-setting-path';
import { calendarViewPicks } from '@velmora/hooks/calendar/calendar-view-picks';
import { withSectionInPlace } from '@velmora/hooks/table-view/settings-box/box-section';
import { useCloseOnceSettled } from '@velmora/hooks/sharing/use-close-once-settled';
import { useRef, type ContextType } from 'react';
import { CalendarSharePanel, ShareLinkContext } from './calendar-share-panel';
import { CalendarViewPicksPanel } from './calendar-view-picks-panel';

/** The additional settings of a calendar. */
export const CALENDAR_VIEW_BOX: ViewBoxExtension<'calendar'> = {
  picks(context) {
    const picks = calendarViewPicks(context);
    return {
      ...picks,
      panel: (canEdit) => <CalendarViewPicksPanel picks={picks} fields={context.fields} canEdit={canEdit} />,
    };
  },
  extend: (standard, { basis }) =>
    withSectionInPlace(standard, {
      tab: { value: SHARE_TAB, label: '分享', icon: 'share' },
      // While `view` is null there is no id that a link or a public setting could belong to, so
      // the tab is not shown.
      shown: ({ view }) => view !== null,
      panel: ({ view }) =>
        view && (
          <CalendarSharePanel
            word={basis.word}
            view={view}
            onPublished={basis.onPublished}
            onShow={() => basis.tab.getState().open(SHARE_TAB)}
          />
        ),
    }),
};

/** The settings of one calendar. They stay open if the site refuses the Custom Link, to show the reason. */
function CalendarViewBox(props: KindViewBoxProps<'calendar'>) {
  const link: NonNullable<ContextType<typeof ShareLinkContext>> = useRef(null);
  const close = useCloseOnceSettled({
    // If the 分享 tab is not mounted, the ref is null, the optional call gives undefined, and `??
    // true` lets the box close. A false from `settle` passes through `??` unchanged, so a refusal
    // still counts as one.
    settle: async () => link.current?.settle() ?? true,
    onRefused: () => link.current?.show(),
    onClose: props.onClose,
  });
  return (
    <ShareLinkContext value={link}>
      <ViewBox {...props} kind="calendar" extension={CALENDAR_VIEW_BOX} onClose={close} />
    </ShareLinkContext>
  );
}

export default CalendarViewBox;
