/*
 * Puts the conversations it is given under one heading in the sidebar, and renders nothing for an
 * empty list, so that no heading stands alone.
 */
import { CODING_SIDEBAR_WORDS } from '@velmora/core/coding/coding-words';
import { CodingConversationRows, type CodingConversationRowsProps } from './coding-conversation-row';
import { SidebarSection } from './sidebar-section';

export function ConversationsWithoutEnvironment(props: CodingConversationRowsProps) {
  if (props.conversations.length === 0) return null;
  return (
    <SidebarSection title={CODING_SIDEBAR_WORDS.withoutEnvironment} testId="coding-without-environment">
      <CodingConversationRows {...props} />
    </SidebarSection>
  );
}
