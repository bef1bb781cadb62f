/*
 * Draws one window with two tabs, in which the link, the public state and the permissions of a row
 * are changed. The state comes from two hooks: useCustomLink holds the slug with its draft and
 * error, and useRowShareWindow holds the permissions and the public share. Both are given
 * onChanged, so the owner can read the row again and pass it back in. Closing goes through
 * closeOnceSettled, which needs the slug's settle and is itself needed by useRowShareWindow, so
 * the hooks must stay in this order.
 */
import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import { saveRowSlug } from '@velmora/core/custom-data/row/row-requests';
import { ROW_SHARE_WORDS } from '@velmora/core/custom-data/share/row-share';
import type { TableView } from '@velmora/core/table-view/table-view';
import { useRowShareWindow } from '@velmora/hooks/custom-data/row-dialogs/use-row-share-window';
import { useHttpClient } from '@velmora/hooks/http/http-client-context';
import { useSitePages } from '@velmora/hooks/platform/platform-context';
import { useIsMounted } from '@velmora/hooks/shared/use-is-mounted';
import { useCloseOnceSettled } from '@velmora/hooks/sharing/use-close-once-settled';
import { useCustomLink } from '@velmora/hooks/sharing/use-custom-link';
import { useEffect, useState } from 'react';
import { PermissionSaveError } from '../../permission/permission-save-error';
import { ShareTab } from '../../sharing/share-tab';
import { ShareWindow, type ShareWindowTab } from '../../sharing/share-window';
import { RowPermissionTab } from './row-permission-tab';

export interface RowShareAndPermissionDialogProps {
  row: CustomDataRow;
  /** The name of the row's table on this page. */
  tableName: string | null;
  maySaveSlug: boolean;
  view: TableView | null;
  /** Called after a save, because the row must then be read again. */
  onChanged: () => void;
  onClose: () => void;
}

/** The dialog 分享與權限 of a row. */
export function RowShareAndPermissionDialog({
  maySaveSlug,
  onChanged,
  onClose,
  ...shared
}: RowShareAndPermissionDialogProps) {
  const { row } = shared;
  const http = useHttpClient();
  const isMounted = useIsMounted();
  const [tab, setTab] = useState<ShareWindowTab>('share');

  const customLink = useCustomLink(row.slug, (slug) => saveRowSlug(http, row.id, slug), onChanged);
  const { follow } = customLink;
  // When the row is read again with another slug, this passes the new slug on to the link state.
  // The effect depends on follow itself, not on the whole customLink object.
  useEffect(() => follow(row.slug), [follow, row.slug]);

  const closeOnceSettled = useCloseOnceSettled({
    settle: customLink.settle,
    // The slug and its error are shown in the share tab, so a refusal brings that tab to the front
    // even if the person was on the permissions.
    onRefused: () => setTab('share'),
    onClose,
  });
  const { address, permission, publicShare, link } = useRowShareWindow({
    ...shared,
    sitePages: useSitePages(),
    isMounted,
    onChanged,
    onClose: closeOnceSettled,
  });
  /** The dialog cannot be closed while it saves, because it must read the row again afterwards. */
  const isSaving = permission.saving || publicShare.saving;
  const close = () => {
    // A request to close during a save is dropped, not kept for later. The person must close again
    // once the save is done.
    if (!isSaving) closeOnceSettled();
  };

  // An empty slug counts as no slug, so linkFor and ShareTab get null for it.
  const saved = customLink.saved || null;

  return (
    <ShareWindow
      unsaved={permission.isChanged}
      words={ROW_SHARE_WORDS}
      tab={tab}
      onTabChange={setTab}
      onClose={close}
      held={permission.saving}
      save={
        permission.follow.mayChange ? { saving: permission.saving, now: () => void permission.save() } : null
      }
      share={
        <ShareTab
          link={link.linkFor(saved)}
          prefix={link.prefix}
          slug={saved}
          maySaveSlug={maySaveSlug}
          slugDraft={customLink.draft}
          onSlugType={customLink.type}
          onSlugSave={customLink.save}
          slugError={customLink.error}
          isPublic={publicShare.shownPublic}
          mayChangePublic={publicShare.mayChangePublic}
          publicError={publicShare.error}
          onTogglePublic={(next) => void publicShare.togglePublic(next)}
          publicNote={publicShare.publicNote}
        />
      }
      permission={
        address === null ? null : (
          <>
            <RowPermissionTab draft={permission.draft} follow={permission.follow} />
            <PermissionSaveError error={permission.error} />
          </>
        )
      }
    />
  );
}
