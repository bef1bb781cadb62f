/*
 * Feeds the view that the scheduled work hook builds from props.frame into the shared TabFrame.
 */
import { TabFrame, type TabFrameProps } from '../frame/tab-frame';
import { useScheduledWorkTab } from './use-scheduled-work-tab';

export function ScheduledWorkTabFrame(props: TabFrameProps) {
  return <TabFrame {...props} view={useScheduledWorkTab(props.frame)} />;
}
