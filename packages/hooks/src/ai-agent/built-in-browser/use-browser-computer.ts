import { useOpenConversationRow } from '../chat/list/use-open-conversation-row';
import { useEnvironments } from '../chat/visit/visit-store-hooks';

/**
 * The computer that runs the open conversation's browser. Null if none is chosen or it is not among the synced
 * computers.
 */
export function useBrowserComputer(): { name: string; reportedAt: string | null } | null {
  const computerId = useOpenConversationRow((row) => row?.browser_computer_id);
  const computer = useEnvironments((state) => state.computers.find(({ id }) => id === computerId));

  return computer ? { name: computer.name, reportedAt: computer.reported_at } : null;
}
