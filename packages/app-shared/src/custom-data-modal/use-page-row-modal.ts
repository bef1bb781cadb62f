/*
 * Joins what the caller knows about a row with what the page provides, and hands both to
 * useRowModal. The values of the page are written after the spread input, so they win over fields
 * of the same name.
 */
import { siteNow } from '@velmora/core/time/site-time';
import { windowChildBlocks } from '@velmora/core/web/document/window-child-blocks';
import type { RowModalInput } from '@velmora/hooks/custom-data/row-modal/following-row-modal';
import type { RowModal } from '@velmora/hooks/custom-data/row-modal/row-modal';
import { useRowModal } from '@velmora/hooks/custom-data/row-modal/use-row-modal';
import { useWorkspacePage } from '@velmora/shell/services/workspace-page-context';
import { useWorkspaceServices } from '@velmora/shell/services/workspace-services-context';
import { useNavigate } from 'react-router';
import { useRefusalToast } from '../toast/use-refusal-toast';

type OfThePage = 'person' | 'socketId' | 'now' | 'queueChildBlock' | 'openPage' | 'warn';

/** Creates the state of one Row Modal from the services of its page. */
export function usePageRowModal(input: Omit<RowModalInput, OfThePage>): RowModal {
  const services = useWorkspaceServices();
  const { currentUser } = useWorkspacePage().pageData;
  const navigate = useNavigate();
  return useRowModal({
    ...input,
    person: { id: currentUser.id, name: currentUser.name, avatarUrl: currentUser.avatarUrl ?? null },
    // The id is looked up at each call, so it belongs to the socket in use at that moment. It is
    // null while there are no services or no socket.
    socketId: () => services?.socket.current()?.socketId() ?? null,
    now: siteNow,
    queueChildBlock: windowChildBlocks.queueChildBlock,
    openPage: (link) => void navigate(link),
    warn: useRefusalToast(),
  });
}
