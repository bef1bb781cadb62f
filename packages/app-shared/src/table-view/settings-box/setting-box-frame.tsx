import { cn } from '@velmora/core/look/cn';
import { GROUP_TITLE_CLASS, TAB_TRIGGER_CLASS } from '@velmora/core/layout/tab-rail-look';
import { viewBoxRailLabel, viewSettingsLabel } from '@velmora/core/table-view/view-words';
import { openTabOf, shownTabs, type BoxTab } from '@velmora/hooks/table-view/settings-box/box-tab';
import type { UnsavedCard } from '@velmora/hooks/shared/use-unsaved-card';
import { Button } from '@velmora/ui/button/button';
import { Icon } from '@velmora/ui/button/icon';
import { StatusText } from '@velmora/ui/form/status-text';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { TabTrigger } from '@velmora/ui/tabs/tab-trigger';
import { Tabs } from 'radix-ui';
import { useEffect, useLayoutEffect, useRef, useState, type ReactNode } from 'react';
import { SaveButton } from '../../question/save-button';

export interface SettingBoxFrameProps extends UnsavedCard {
  /** The kind of item that is set up, such as 看板. */
  heading: string;
  tabs: readonly BoxTab[];
  /** The value of the open tab. */
  tab: string;
  onTabChange: (tab: string) => void;
  canSave: boolean;
  /** Whether the person may change anything. Only then is there a 儲存 button. */
  isEditable: boolean;
  saving: boolean;
  /** Empty if there is no error. */
  shownError: string;
  onSave: () => void;
  onClose: () => void;
  /** The content of the tabs. The keys are their values. */
  panels: Readonly<Record<string, ReactNode>>;
  /** Questions above the dialog. */
  dialogs?: ReactNode;
}

/** The dialog for settings: a column of tabs, their content, and one 儲存 button for all of them. */
export function SettingBoxFrame(props: SettingBoxFrameProps) {
  const { heading, tabs, tab, onTabChange, panels, dialogs } = props;
  const shown = shownTabs(tabs);
  const open = openTabOf(tabs, tab);
  useEffect(() => {
    if (open !== tab) onTabChange(open);
  });
  // The fields of a large table are on three tabs, which nobody may ever open. Once opened, a tab keeps what was typed.
  const [opened, setOpened] = useState<readonly string[]>([open]);
  if (!opened.includes(open)) setOpened([...opened, open]);
  const page = useRef<HTMLDivElement>(null);
  const lastOpen = useRef(open);
  useLayoutEffect(() => {
    // All tabs share one scrolling element, so another tab would otherwise open somewhere in its middle.
    if (lastOpen.current !== open) page.current?.scrollIntoView();
    lastOpen.current = open;
  }, [open]);

  return (
    <ModalShell
      title={viewSettingsLabel(heading)}
      hideHeader
      windowScroll
      // The dialog is at least as tall as the window, so that the tabs stay under the pointer when the content changes.
      widthClass="min-h-[calc(100dvh-var(--spacing-title-bar)-2rem)] max-w-5xl"
      bodyClass="flex p-0"
      unsaved={props.unsaved}
      ownPath={props.ownPath}
      onClose={props.onClose}
      saving={props.saving}
      footer={<ActionBar {...props} />}
    >
      <Tabs.Root
        ref={page}
        value={open}
        onValueChange={onTabChange}
        orientation="vertical"
        className="flex min-w-0 flex-1 scroll-mt-[17px]"
      >
        <div className="w-40 shrink-0 rounded-tl-lg border-r border-line bg-surface-4">
          <div className="sticky top-0 p-2">
            <h2 className={GROUP_TITLE_CLASS}>{heading}</h2>
            <Tabs.List aria-label={viewBoxRailLabel(heading)} className="flex flex-col gap-0.5">
              {shown.map(({ value, label, icon }) => (
                <TabTrigger
                  key={value}
                  value={value}
                  className={cn(TAB_TRIGGER_CLASS, 'flex items-center gap-2')}
                >
                  {icon && <Icon name={icon} className="shrink-0" />}
                  <span className="truncate">{label}</span>
                </TabTrigger>
              ))}
            </Tabs.List>
          </div>
        </div>
        {shown.map(({ value, dataTest }) => (
          <Tabs.Content
            key={value}
            value={value}
            forceMount
            data-test={dataTest}
            // The padding leaves room for the × button in the corner.
            className="min-w-0 flex-1 p-5 pr-12 outline-none data-[state=inactive]:hidden"
          >
            {opened.includes(value) && panels[value]}
          </Tabs.Content>
        ))}
      </Tabs.Root>
      {dialogs}
    </ModalShell>
  );
}

type ActionBarProps = Pick<
  SettingBoxFrameProps,
  'canSave' | 'isEditable' | 'saving' | 'shownError' | 'onSave' | 'onClose'
>;

const ActionBar = ({ canSave, isEditable, saving, shownError, onSave, onClose }: ActionBarProps) => (
  <>
    {shownError && (
      <StatusText tone="error" size="xs" role="alert" className="mr-auto">
        {shownError}
      </StatusText>
    )}
    {!isEditable && (
      <StatusText size="xs" className="mr-auto">
        你可以看這些設定，但不能修改。
      </StatusText>
    )}
    <Button variant="quiet" onClick={onClose}>
      取消
    </Button>
    {isEditable && <SaveButton saving={saving} disabled={!canSave} onClick={onSave} />}
  </>
);
