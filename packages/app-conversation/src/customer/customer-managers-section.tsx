/*
 * Lists the users who can be put in charge of a customer conversation, with a checkbox for each.
 * The rows come from a store of the visit, while the selection and the saving state come from a
 * store for this conversation. A click calls toggle on that second store, and the new selection
 * comes back through it to the count and the checkboxes.
 */
import { cn } from '@velmora/core/look/cn';
import type { Conversation } from '@velmora/core/conversation/conversation';
import { managerCountWords } from '@velmora/core/conversation/list/customer-managers';
import { noneWords, rowsOf } from '@velmora/core/async/read';
import { toVisibleText } from '@velmora/core/text/visible-text';
import { useCustomerManagersStore } from '@velmora/hooks/conversation/customer/use-customer-panel-stores';
import { useManagerUsers } from '@velmora/hooks/conversation/visit/conversation-chat-context';
import { CheckRow } from '@velmora/ui/form/choices/check-row';
import { StatusText } from '@velmora/ui/form/status-text';
import { ReadLine } from '@velmora/ui/status/read-line';
import { Skeleton } from '@velmora/ui/status/skeleton';
import { useStore } from 'zustand';

/** The 負責人 section. Each change is saved at once. */
export function CustomerManagersSection({ conversation }: { conversation: Conversation }) {
  // This is a read and not a plain list: the rows are taken from it, and the same read goes to the
  // status line for the words or skeleton shown in their place.
  const users = useManagerUsers((state) => state.users);
  // The saving flag disables every row and not just the clicked one, so a second change cannot be
  // started from this list while one is being saved.
  const { selectedIds, saving, toggle } = useStore(useCustomerManagersStore(conversation));

  return (
    <div className="space-y-2 border-b border-line p-4">
      <div className="flex items-baseline justify-between">
        <h3 className="font-semibold">負責人</h3>
        <span className="text-xs text-muted">{managerCountWords(selectedIds.length)}</span>
      </div>
      <StatusText size="xs">
        有設定負責人時，這個對話的新訊息推播只送給負責人；未指派則照頻道原本的通知設定。
      </StatusText>
      <div role="group" aria-label="負責人" className="rounded-md border border-line p-1">
        {rowsOf(users).map(({ id, name, email }) => (
          <CheckRow
            key={id}
            checked={selectedIds.includes(id)}
            disabled={saving}
            className={cn(saving && 'pointer-events-none opacity-60')}
            onCheckedChange={() => void toggle(id)}
          >
            <span className="flex items-baseline justify-between gap-3">
              <span className="max-w-2/3 shrink-0 truncate">{toVisibleText(name)}</span>
              <span className="truncate text-xs text-muted">{toVisibleText(email)}</span>
            </span>
          </CheckRow>
        ))}
        <ReadLine
          read={users}
          none={noneWords('沒有可選的使用者')}
          reading={<Skeleton rows={2} className="p-2" />}
          centered
          className="py-3"
        />
      </div>
    </div>
  );
}
