/*
 * Renders the sidebar's controls that narrow the conversation list. The tab and the search text
 * belong to the parent and go back to it through callbacks, whereas the status and the manager
 * filter live in the conversation list's store and are written there directly. The menu of
 * managers exists only on the external tab. Both menus take the look of their button from
 * filterButtonClass.
 */
import { ConversationIcon } from '@velmora/app-shared/conversation/conversation-icon';
import { rowsOf } from '@velmora/core/async/read';
import {
  CONVERSATION_TABS,
  type ConversationTab,
} from '@velmora/core/conversation/address/conversation-address';
import { CONVERSATION_STATUSES } from '@velmora/core/conversation/list/conversation-list';
import { managerFilterChoices, managerFilterLabel } from '@velmora/core/conversation/list/customer-managers';
import { unreadCountsByTab } from '@velmora/core/conversation/list/unread-counts';
import { cn } from '@velmora/core/look/cn';
import {
  useConversationList,
  useManagerUsers,
} from '@velmora/hooks/conversation/visit/conversation-chat-context';
import { IconButton } from '@velmora/ui/button/icon-button';
import { TextInput } from '@velmora/ui/form/text-box/text-input';
import { ChoiceMenu } from '@velmora/ui/menu/choice-menu';
import { SegmentedTabs } from '@velmora/ui/tabs/segmented-tabs';
import { ScheduledMessagesButton } from '../scheduled/scheduled-messages-button';

export interface SidebarFilterProps {
  tab: ConversationTab;
  onPickTab: (tab: ConversationTab) => void;
  search: string;
  onSearchChange: (text: string) => void;
}

export function SidebarFilter({ tab, onPickTab, search, onSearchChange }: SidebarFilterProps) {
  // Selecting the whole state means that any change in this store renders the controls again.
  const { conversations, status, setStatus } = useConversationList((state) => state);
  // Counted over all conversations in the store, whatever the picked tab or the search text, so
  // that the other tabs have their counts too.
  const counts = unreadCountsByTab(conversations);
  const tabs = CONVERSATION_TABS.map(({ value, label, icon }) => ({
    value,
    label,
    icon: <ConversationIcon name={icon} />,
    count: counts[value],
  }));

  // Only 'archived' gives the status button the warning colour. Leaving the external tab unmounts
  // the menu of managers, but its filter stays in the store and is shown again when the tab is
  // opened the next time.
  return (
    <div className="shrink-0 space-y-2 px-3 py-2">
      <SegmentedTabs label="對話分類" tabs={tabs} value={tab} onValueChange={onPickTab} />
      <div className="flex items-center gap-1">
        <SearchBox search={search} onSearchChange={onSearchChange} />
        <ChoiceMenu
          label="篩選"
          tooltip="篩選"
          trigger={<ConversationIcon name="filter" />}
          triggerClassName={filterButtonClass(status === 'archived')}
          choices={CONVERSATION_STATUSES}
          value={status}
          onValueChange={setStatus}
        />
        <ScheduledMessagesButton />
        {tab === 'external' && <ManagerFilterMenu />}
      </div>
    </div>
  );
}

/**
 * The button that clears the text is there for anything but the empty string, even for a single
 * space. Pressing it reports an empty string, and the button disappears once the parent passes
 * that back.
 */
function SearchBox({ search, onSearchChange }: Pick<SidebarFilterProps, 'search' | 'onSearchChange'>) {
  return (
    <div className="relative mr-1 flex min-w-0 flex-1 items-center">
      <ConversationIcon name="search" className="pointer-events-none absolute left-2.5 text-muted" />
      <TextInput
        aria-label="搜尋對話"
        enterKeyHint="search"
        placeholder="搜尋對話..."
        className="w-full px-8"
        value={search}
        onChange={(words) => onSearchChange(String(words))}
      />
      {search !== '' && (
        <IconButton label="清除搜尋" className="absolute right-1 size-6" onClick={() => onSearchChange('')}>
          <ConversationIcon name="close" size="3.5" />
        </IconButton>
      )}
    </div>
  );
}

/**
 * Each value has its own selector, so this menu is not rendered again for unrelated changes in the
 * list's store.
 */
function ManagerFilterMenu() {
  const read = useManagerUsers((state) => state.users);
  const users = rowsOf(read);
  const filter = useConversationList((state) => state.managerFilter);
  const setFilter = useConversationList((state) => state.setManagerFilter);
  // The button is only an icon, so the picked manager is named in its label and tooltip.
  const label = `負責人：${managerFilterLabel(filter, users)}`;

  return (
    <ChoiceMenu
      label={label}
      tooltip={label}
      trigger={<ConversationIcon name="internal" />}
      triggerClassName={filterButtonClass(filter !== 'all')}
      contentClassName="w-40"
      choices={managerFilterChoices(users)}
      read={read}
      value={filter}
      onValueChange={setFilter}
    />
  );
}

/** A filter that hides conversations has the warning colour, so that nobody wonders where they are. */
function filterButtonClass(isActive: boolean): string {
  // The active colours have no hover variant, so the warning stays visible under the mouse.
  return cn(
    'inline-flex size-7 shrink-0 cursor-pointer items-center justify-center rounded-md transition-colors',
    isActive ? 'bg-warning-wash text-warning-ink' : 'text-muted hover:bg-surface-hover hover:text-ink',
  );
}
