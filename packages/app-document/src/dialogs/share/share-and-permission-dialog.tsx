/*
 * Renders the window in which a page is shared and its permissions are set, as two tabs that start
 * on the share tab. The state of the permissions (address, draft, following the parent, saving)
 * lives in usePageShareWindow, and this component hands it on to the window, the permission tab
 * and the question that waits for an answer. The share tab keeps its own work and is reached
 * through a ref. Closing therefore goes through `close`, which lets that tab settle first, and not
 * straight to `onClose`.
 */
import { PermissionPanel } from '@velmora/app-shared/permission/permission-panel';
import { PermissionSaveError } from '@velmora/app-shared/permission/permission-save-error';
import { ShareWindow, type ShareWindowTab } from '@velmora/app-shared/sharing/share-window';
import {
  PAGE_SHARE_WORDS,
  followedListLine,
  PAGE_EMPTY_NOTE,
  PAGE_PLACE_NOTE,
} from '@velmora/core/document/page-share-rules';
import type { PageFollowState } from '@velmora/hooks/document/share/use-page-follow';
import { usePageShareWindow } from '@velmora/hooks/document/share/use-page-share-window';
import type { PermissionDraftState } from '@velmora/hooks/permission/permission-draft-store';
import { useIsMounted } from '@velmora/hooks/shared/use-is-mounted';
import { useCloseOnceSettled } from '@velmora/hooks/sharing/use-close-once-settled';
import { ToggleWithNote } from '@velmora/ui/form/choices/toggle-with-note';
import { useRef, useState } from 'react';
import { PageTreeMoveConfirm } from '../page-tree-move-confirm';
import { PageShareTab, type PageShareTabHandle, type PageShareTabProps } from './page-share-tab';

/**
 * `mayManage` and `ref` are left out because the dialog supplies them itself: the first comes from
 * usePageShareWindow, the second is needed to settle the share tab.
 */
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
    // If no share tab is mounted, the ref is null and there is nothing to settle, so the answer
    // falls back to true.
    settle: async () => shareTab.current?.settle() ?? true,
    // What was refused belongs to the share tab, so that tab is brought to the front.
    onRefused: () => setTab('share'),
    onClose,
  });

  // The hook gets the guarded `close`, so closing from there also settles the share tab. The
  // returned `address`, not the prop, decides below whether there is a permission tab.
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

export function PagePermissionTab({
  draft,
  follow,
}: {
  draft: PermissionDraftState;
  follow: PageFollowState;
}) {
  // The toggle stands for an own list, the opposite of `follows`: while `follows` is true it is
  // not pressed, and pressing it calls setFollows(false). A page without a parent has no list to
  // follow, so it gets no toggle.
  const { hasParent, follows, mayChange, followedList, setFollows } = follow;
  return (
    <PermissionPanel
      draft={draft}
      emptyNote={PAGE_EMPTY_NOTE}
      placeNote={PAGE_PLACE_NOTE}
      // While the page uses the permissions of its parent, the parent's list is shown and cannot be changed. If that
      // list is not known, the one of the form is shown in its place.
      followedList={follows ? (followedList?.grants ?? draft.grants) : null}
      afterPlace={
        hasParent && (
          <ToggleWithNote
            title="允許自訂權限"
            note={followedList && followedListLine(followedList.title)}
            pressed={!follows}
            disabled={!mayChange}
            onPressedChange={(isOwnList) => setFollows(!isOwnList)}
          />
        )
      }
    />
  );
}
