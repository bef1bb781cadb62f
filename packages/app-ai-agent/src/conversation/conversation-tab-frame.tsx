import { TabFrame, type TabFrameProps } from '../frame/tab-frame';
import { useConversationTab } from './use-conversation-tab';

export function ConversationTabFrame(props: TabFrameProps) {
  return <TabFrame {...props} view={useConversationTab(props.frame)} />;
}
