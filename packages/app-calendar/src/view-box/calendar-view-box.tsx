import {
  ViewBox,
  type KindViewBoxProps,
  type ViewBoxExtension,
} from '@velmora/app-shared/table-view/view-box/view-box';
import { SHARE_TAB } from '@velmora/core/table-view/view-setting-path';
import { calendarViewPicks } from '@velmora/hooks/calendar/calendar-view-picks';
import { withSectionInPlace } from '@velmora/hooks/table-view/settings-box/box-section';
import { CalendarSharePanel } from './calendar-share-panel';
import { CalendarViewPicksPanel } from './calendar-view-picks-panel';

/** What a calendar adds to the settings that every view has. */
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
      shown: ({ view }) => view !== null,
      panel: ({ view }) =>
        view && <CalendarSharePanel word={basis.word} view={view} onPublished={basis.onPublished} />,
    }),
};

/** The settings of one calendar. */
const CalendarViewBox = (props: KindViewBoxProps<'calendar'>) => (
  <ViewBox {...props} kind="calendar" extension={CALENDAR_VIEW_BOX} />
);

export default CalendarViewBox;
