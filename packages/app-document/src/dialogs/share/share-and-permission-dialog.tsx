import { PermissionSaveError } from '@velmora/app-shared/permission/permission-save-error';
import { ShareWindow, type ShareWindowTab } from '@velmora/app-shared/sharing/share-window';
import { PAGE_SHARE_WORDS } from '@velmora/core/document/page-share-rules';
import { usePageShareWindow } from '@velmora/hooks/document/share/use-page-share-window';
import { useIsMounted } from '@velmora/hooks/shared/use-is-mounted';
import { useCloseOnceSettled } from '@velmora/hooks/sharing/use-close-once-settled';
import { useRef, useState } from 'react';
import { PageTreeMoveConfirm } from '../page-tree-move-confirm';
import { PagePermissionTab } from './page-permission-tab';
import { PageShareTab, type PageShareTabHandle, type PageShareTabProps } from './page-share-tab';

export interface ShareAndPermissionDialogProps extends Omit<PageShareTabProps, 'mayManage' | 'ref'> {
  /** The address of the page's 權限. Null if the person may not see them. */
  permissions: string | null;
  hasParent: boolean;
  onSaved: () => void;
  onClose: () => void;
}

export function ShareAndPermissionDialog({
  permissions,
  hasParent,
  onSaved,
  onClose,
  ...share
}: ShareAndPermissionDialogProps) {
  const [tab, setTab] = useState<ShareWindowTab>('share');
  const shareTab = useRef<PageShareTabHandle>(null);
  const isMounted = useIsMounted();
  const close = useCloseOnceSettled({
    settle: async () => shareTab.current?.settle() ?? true,
    onRefused: () => setTab('share'),
    onClose,
  });

  const { address, draft, follow, fields, mayManage, isChanged, linkSaved, permissionSave } =
    usePageShareWindow({
      address: permissions,
      hasParent,
      isMounted,
      onClose: close,
      onLinkChanged: share.onLinkChanged,
      onAccessChanged: onSaved,
    });
  const { saving, error, waiting } = permissionSave;

  return (
    <ShareWindow
      unsaved={isChanged}
      words={PAGE_SHARE_WORDS}
      tab={tab}
      onTabChange={setTab}
      onClose={close}
      save={mayManage ? { saving, now: () => void permissionSave.save() } : null}
      share={<PageShareTab {...share} ref={shareTab} mayManage={mayManage} onLinkChanged={linkSaved} />}
      permission={
        address === null ? null : (
          <>
            <PagePermissionTab draft={draft} follow={follow} />
            {waiting && (
              <PageTreeMoveConfirm
                question={waiting.question}
                draft={draft}
                fields={fields}
                follow={follow}
                onCancel={permissionSave.cancel}
                onConfirm={() => void permissionSave.confirm()}
              />
            )}
            <PermissionSaveError error={error} />
          </>
        )
      }
    />
  );
}
