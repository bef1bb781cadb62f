import { PermissionSaveError } from '@velmora/app-shared/permission/permission-save-error';
import { PAGE_SHARE_WORDS } from '@velmora/core/document/page-share-rules';
import { usePageShareWindow } from '@velmora/hooks/document/share/use-page-share-window';
import { useOnPage } from '@velmora/hooks/shared/use-on-page';
import { useCloseOnceSettled } from '@velmora/hooks/sharing/use-close-once-settled';
import { Button } from '@velmora/ui/button/button';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { TabRail, TabRailPanel } from '@velmora/ui/tabs/tab-rail';
import { useRef, useState } from 'react';
import { PageTreeMoveConfirm } from '../page-tree-move-confirm';
import { PagePermissionTab } from './page-permission-tab';
import { PageShareTab, type PageShareTabHandle, type PageShareTabProps } from './page-share-tab';

export interface ShareAndPermissionDialogProps extends Omit<PageShareTabProps, 'mayManage' | 'ref'> {
  /** The address of the page's 權限, for a person who may read it. */
  permissions: string | null;
  hasParent: boolean;
  onSaved: () => void;
  onClose: () => void;
}

const TABS = (['share', 'permission'] as const).map((value) => ({ value, label: PAGE_SHARE_WORDS[value] }));

export function ShareAndPermissionDialog({
  permissions,
  hasParent,
  onSaved,
  onClose,
  ...share
}: ShareAndPermissionDialogProps) {
  const [tab, setTab] = useState<'share' | 'permission'>('share');
  const shareTab = useRef<PageShareTabHandle>(null);
  const isOnPage = useOnPage();
  const close = useCloseOnceSettled({
    settle: async () => shareTab.current?.settle() ?? true,
    onRefused: () => setTab('share'),
    onClose,
  });

  const { address, draft, follow, fields, mayManage, linkSaved, permissionSave } = usePageShareWindow({
    address: permissions,
    hasParent,
    isOnPage,
    onClose: close,
    onLinkChanged: share.onLinkChanged,
    onAccessChanged: onSaved,
  });
  const { saving, error, waiting } = permissionSave;

  const footer =
    tab === 'permission' && mayManage ? (
      <>
        <Button variant="outline" onClick={close}>
          取消
        </Button>
        <Button disabled={saving} onClick={() => void permissionSave.save()}>
          {saving ? '儲存中…' : '儲存'}
        </Button>
      </>
    ) : (
      <Button variant="outline" data-test="share-close" onClick={close}>
        關閉
      </Button>
    );

  return (
    <ModalShell
      title={PAGE_SHARE_WORDS.title}
      onClose={close}
      widthClass="max-w-2xl"
      bodyClass="px-4 pt-1 pb-4"
      footer={footer}
    >
      <TabRail
        label="分享與權限分類"
        testPrefix="share-tab"
        tabs={address === null ? TABS.slice(0, 1) : TABS}
        value={tab}
        onValueChange={setTab}
      >
        <div className="pt-4">
          <TabRailPanel value="share" forceMount>
            <PageShareTab {...share} ref={shareTab} mayManage={mayManage} onLinkChanged={linkSaved} />
          </TabRailPanel>
          {address !== null && (
            <TabRailPanel value="permission" forceMount>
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
            </TabRailPanel>
          )}
        </div>
      </TabRail>
    </ModalShell>
  );
}
