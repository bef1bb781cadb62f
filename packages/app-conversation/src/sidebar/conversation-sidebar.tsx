/*
 * Joins the filter bar to the list of conversations and decides what stands in the place of an
 * empty list. The shared list state supplies the conversations and the chosen filters, which are
 * narrowed here to the current tab and handed on as rows. The tab itself comes from the page, so
 * picking one goes out through a callback and returns as a new prop.
 */
import { ConversationIcon } from '@velmora/app-shared/conversation/conversation-icon';
import { SidebarSkeleton } from '@velmora/app-shared/table-view/sidebar-skeleton';
import type {
  ConversationPage,
  ConversationTab,
} from '@velmora/core/conversation/address/conversation-address';
import type { Conversation } from '@velmora/core/conversation/conversation';
import { conversationsOnTab, emptyListWords } from '@velmora/core/conversation/list/conversation-list';
import { heldRows } from '@velmora/core/async/read';
import { useConversationList } from '@velmora/hooks/conversation/visit/conversation-chat-context';
import { CreateRoundButton } from '@velmora/ui/button/create-round-button';
import { ReadLine } from '@velmora/ui/status/read-line';
import { useMemo, useState } from 'react';
import { LATE_EMPTY_STATE_CLASS } from '../frame/late-empty-state';
import { ConversationList } from './conversation-list';
import { SidebarFilter } from './sidebar-filter';

export interface ConversationSidebarProps {
  page: ConversationPage;
  /** This must always be the same function, or every row is rendered again. */
  onSelect: (conversation: Conversation) => void;
  onPickTab: (tab: ConversationTab) => void;
  onCreateInternalConversation: () => void;
}

export function ConversationSidebar({
  page: { tab },
  onSelect,
  onPickTab,
  onCreateInternalConversation,
}: ConversationSidebarProps) {
  // This text filters nothing. It only decides what an empty list says.
  const [search, setSearch] = useState('');
  const { conversations, isKnown, status, managerFilter } = useConversationList((state) => state);
  // Typing in the search box renders this component again; the memo then hands the list the same
  // array, as none of its inputs has changed.
  const listed = useMemo(
    () => conversationsOnTab(conversations, { tab, status, managerFilter }),
    [conversations, tab, status, managerFilter],
  );

  // The key gives each tab a list of its own, so scroll position and held order do not carry over
  // from one tab to the other. A change of filter alters `listKey` instead, which keeps the list
  // mounted. When there are no rows, `isKnown` tells a list that is still being read from one that
  // is really empty.
  return (
    <>
      <SidebarFilter tab={tab} onPickTab={onPickTab} search={search} onSearchChange={setSearch} />
      <div className="relative flex min-h-0 flex-1 flex-col">
        {listed.length > 0 ? (
          <ConversationList
            key={tab}
            conversations={listed}
            listKey={`${status} ${managerFilter}`}
            onSelect={onSelect}
          />
        ) : (
          <ReadLine
            read={heldRows(listed, isKnown)}
            none={emptyListWords(search)}
            reading={<SidebarSkeleton />}
            centered
            className={`px-4 py-10 ${LATE_EMPTY_STATE_CLASS}`}
          />
        )}
        {tab === 'internal' && (
          <CreateRoundButton
            label="新增內部對話"
            icon={<ConversationIcon name="internal" size="5" />}
            className="absolute right-4 bottom-4"
            onClick={() => onCreateInternalConversation()}
          />
        )}
      </div>
    </>
  );
}
