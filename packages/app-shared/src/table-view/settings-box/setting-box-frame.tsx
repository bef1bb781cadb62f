import { cn } from '@velmora/core/look/cn';
import { GROUP_TITLE_CLASS, TAB_TRIGGER_CLASS } from '@velmora/core/layout/tab-rail-look';
import { SAVE_LABEL, SAVING_LABEL } from '@velmora/core/settings/settings-words';
import { viewBoxRailLabel, viewSettingsLabel } from '@velmora/core/table-view/view-words';
import { openTabOf, shownTabs, type BoxTab } from '@velmora/hooks/table-view/settings-box/box-tab';
import type { UnsavedCard } from '@velmora/hooks/shared/use-unsaved-card';
import { Button } from '@velmora/ui/button/button';
import { Icon } from '@velmora/ui/button/icon';
import { StatusText } from '@velmora/ui/form/status-text';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { TabTrigger } from '@velmora/ui/tabs/tab-trigger';
import { Tabs } from 'radix-ui';
import { useEffect, useLayoutEffect, useRef, type ReactNode } from 'react';

export interface SettingBoxFrameProps extends UnsavedCard {
  /** What is set up here, such as 看板. */
  heading: string;
  tabs: readonly BoxTab[];
  /** The open tab, as the box holds it. */
  tab: string;
  onTabChange: (tab: string) => void;
  canSave: boolean;
  /** The reader may change something, so there is a 儲存. */
  isEditable: boolean;
  saving: boolean;
  /**
   * The box cannot be closed now. While a new view is being made, the site may have it already, and the page must
   * still hear of it.
   */
  closeHeld?: boolean;
  /** The empty text for none. */
  shownError: string;
  onSave: () => void;
  onClose: () => void;
  /** By the tab's value. */
  panels: Readonly<Record<string, ReactNode>>;
  /** The box's questions. */
  dialogs?: ReactNode;
}

/** The frame of a settings box: a rail of tabs, the panel of each, and one 儲存 for all of them. */
export function SettingBoxFrame(props: SettingBoxFrameProps) {
  const { heading, tabs, tab, onTabChange, closeHeld = false, panels, dialogs } = props;
  const shown = shownTabs(tabs);
  const open = openTabOf(tabs, tab);
  useEffect(() => {
    if (open !== tab) onTabChange(open);
  });
  const page = useRef<HTMLDivElement>(null);
  const lastOpen = useRef(open);
  useLayoutEffect(() => {
    // All tabs scroll as one page, so another one would open somewhere in its middle.
    if (lastOpen.current !== open) page.current?.scrollIntoView();
    lastOpen.current = open;
  }, [open]);
  const close = () => {
    if (!closeHeld) props.onClose();
  };

  return (
    <ModalShell
      title={viewSettingsLabel(heading)}
      hideHeader
      windowScroll
      // As tall as the window at least: under the pointer, the rail stays where it is while the tabs change.
      widthClass="min-h-[calc(100dvh-var(--spacing-title-bar)-2rem)] max-w-5xl"
      bodyClass="flex p-0"
      unsaved={props.unsaved}
      ownPath={props.ownPath}
      onClose={close}
      footer={<ActionBar {...props} closeHeld={closeHeld} onClose={close} />}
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
            // A save that lands closes the box, so nothing may be typed after it was sent.
            inert={props.saving}
            // Clear of the × in the corner.
            className="min-w-0 flex-1 p-5 pr-12 outline-none data-[state=inactive]:hidden"
          >
            {panels[value]}
          </Tabs.Content>
        ))}
      </Tabs.Root>
      {dialogs}
    </ModalShell>
  );
}

type ActionBarProps = Pick<
  SettingBoxFrameProps,
  'canSave' | 'isEditable' | 'saving' | 'closeHeld' | 'shownError' | 'onSave' | 'onClose'
>;

const ActionBar = ({
  canSave,
  isEditable,
  saving,
  closeHeld,
  shownError,
  onSave,
  onClose,
}: ActionBarProps) => (
  <>
    {shownError && (
      <StatusText tone="error" size="xs" role="alert" className="mr-auto">
        {shownError}
      </StatusText>
    )}
    <Button variant="quiet" disabled={closeHeld} onClick={onClose}>
      取消
    </Button>
    {isEditable && (
      <Button disabled={!canSave || saving} onClick={onSave}>
        {saving ? SAVING_LABEL : SAVE_LABEL}
      </Button>
    )}
  </>
);
