import { Button } from '@velmora/ui/button/button';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { TabRail, TabRailPanel } from '@velmora/ui/tabs/tab-rail';
import type { ReactNode } from 'react';
import { SaveButton } from '../question/save-button';

export type ShareWindowTab = 'share' | 'permission';

export interface ShareWindowProps {
  words: Readonly<Record<ShareWindowTab | 'title', string>>;
  tab: ShareWindowTab;
  onTabChange: (tab: ShareWindowTab) => void;
  share: ReactNode;
  /** Null if the person may not see the 權限. */
  permission: ReactNode | null;
  /** Null if the person may not change the 權限. */
  save: { saving: boolean; now: () => void } | null;
  /** True while the window must not be closed. */
  held?: boolean;
  /** Whether the 權限 has unsaved changes. The other tab saves its changes at once. */
  unsaved: boolean;
  onClose: () => void;
}

/** The dialog 分享與權限. Both tabs stay mounted, so that typed text is kept when the tab changes. */
export function ShareWindow(props: ShareWindowProps) {
  const { words, tab, onTabChange, share, permission, save, held = false, unsaved, onClose } = props;
  const tabs = (permission ? (['share', 'permission'] as const) : (['share'] as const)).map((value) => ({
    value,
    label: words[value],
  }));

  const footer =
    tab === 'permission' && save ? (
      <>
        <Button variant="outline" disabled={held} onClick={onClose}>
          取消
        </Button>
        <SaveButton saving={save.saving} onClick={save.now} />
      </>
    ) : (
      <Button variant="outline" data-test="share-close" onClick={onClose}>
        關閉
      </Button>
    );

  return (
    <ModalShell
      title={words.title}
      unsaved={unsaved}
      onClose={onClose}
      saving={save?.saving}
      widthClass="max-w-2xl"
      bodyClass="px-4 pt-1 pb-4"
      footer={footer}
    >
      <TabRail
        label="分享與權限分類"
        testPrefix="share-tab"
        tabs={tabs}
        value={tab}
        onValueChange={onTabChange}
      >
        <div className="pt-4">
          <TabRailPanel value="share" forceMount>
            {share}
          </TabRailPanel>
          {permission && (
            <TabRailPanel value="permission" forceMount>
              {permission}
            </TabRailPanel>
          )}
        </div>
      </TabRail>
    </ModalShell>
  );
}
