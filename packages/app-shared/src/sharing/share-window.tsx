import { Button } from '@velmora/ui/button/button';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { TabRail, TabRailPanel } from '@velmora/ui/tabs/tab-rail';
import type { ReactNode } from 'react';

export type ShareWindowTab = 'share' | 'permission';

export interface ShareWindowProps {
  words: Readonly<Record<ShareWindowTab | 'title', string>>;
  tab: ShareWindowTab;
  onTabChange: (tab: ShareWindowTab) => void;
  share: ReactNode;
  /** None for a person who may not read the 權限. */
  permission: ReactNode | null;
  /** Null for a person who may only read them. */
  save: { saving: boolean; now: () => void } | null;
  /** The window cannot close yet. */
  held?: boolean;
  /** The 權限 hold changes. What is typed in the other tab is saved at once. */
  unsaved: boolean;
  onClose: () => void;
}

/** The frame of 分享與權限. Both tabs stay drawn, so what is typed in one outlasts a look at the other. */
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
        <Button disabled={save.saving} onClick={save.now}>
          {save.saving ? '儲存中…' : '儲存'}
        </Button>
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
