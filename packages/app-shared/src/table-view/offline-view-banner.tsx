/*
 * Shows a status line above a page of views while the workspace is not online, with the time the
 * stored data was read and a note where the stored copies are incomplete. Connectivity decides
 * whether anything is rendered at all. The copies kept for the views on the screen then decide
 * which of the optional sentences appear.
 */
import { OFFLINE_READ_ONLY_WORDS } from '@velmora/core/platform/offline-words';
import { keptCopiesShown, keptViewReadAtWords } from '@velmora/core/table-view/kept-copies';
import type { TableViewKind } from '@velmora/core/table-view/view-list-paths';
import { VIEW_WORDS } from '@velmora/core/table-view/view-kind-words';
import { OFFLINE_VIEW_WORDS } from '@velmora/core/table-view/view-words';
import { useKeptCopies } from '@velmora/hooks/table-view/use-kept-copies';
import { useKeptViews } from '@velmora/shell/services/use-kept-views';
import { Icon } from '@velmora/ui/button/icon';
import { useWorkspaceConnectivity } from '../layout/use-workspace-connectivity';
import { ReconnectButton } from '../layout/reconnect-button';

interface OfflineViewBannerProps {
  kind: TableViewKind;
  /** The ids of the views on the screen. */
  viewIds: readonly string[];
}

/** The message above a page of views that shows data stored on the device. Online, nothing is shown. */
export function OfflineViewBanner({ kind, viewIds }: OfflineViewBannerProps) {
  const { connectivity, online } = useWorkspaceConnectivity();
  // The copies are asked for before the early return, because React needs the same hooks in the
  // same order at each render. The last argument is false while online, when no copies are
  // displayed.
  const copies = useKeptCopies(useKeptViews(), kind, viewIds, !online);
  // Connectivity can be empty too. ReconnectButton would then have nothing to work with, so the
  // banner stays away even if `online` is false.
  if (online || !connectivity) return null;
  const { readAt, firstBatchOnly, partlyKept } = keptCopiesShown(copies, viewIds.length);
  // The word for the kind goes into both sentences about incomplete copies, so the markup needs no
  // branch per kind.
  const word = VIEW_WORDS[kind];

  return (
    <div
      role="status"
      data-test="offline-view-banner"
      className="flex shrink-0 items-center gap-2 border-b border-line bg-warning-wash py-1 pr-4 pl-4"
    >
      <Icon name="alert" className="shrink-0 text-base text-warning-ink" />
      <p className="min-w-0 flex-1">
        <strong className="font-semibold">{OFFLINE_READ_ONLY_WORDS}</strong>
        {readAt !== null && (
          <span className="ml-3">
            {OFFLINE_VIEW_WORDS.lastRead}
            <time dateTime={readAt}>{keptViewReadAtWords(readAt)}</time>
          </span>
        )}
        {firstBatchOnly && <span className="ml-3">{OFFLINE_VIEW_WORDS.firstBatchOnly(word)}</span>}
        {partlyKept && <span className="ml-3">{OFFLINE_VIEW_WORDS.partlyKept(word)}</span>}
      </p>
      <ReconnectButton connectivity={connectivity} />
    </div>
  );
}
