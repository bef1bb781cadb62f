import type { TableView } from '@velmora/core/table-view/table-view';
import { Icon } from '@velmora/ui/button/icon';
import { ActionMenu } from '@velmora/ui/menu/action-menu';
import { useState } from 'react';
import { ViewSettingsGear } from './view-settings-gear';

type NamedView = Pick<TableView, 'id' | 'name'>;

interface ViewSettingsButtonProps<View extends NamedView> {
  /** The views on the screen, in the order of the sidebar. */
  views: readonly View[];
  label: string;
  onOpen: (view: View) => void;
}

/** The gear button of a page that can show several views. If it does, the button asks which one is meant. */
export function ViewSettingsButton<View extends NamedView>({
  views,
  label,
  onOpen,
}: ViewSettingsButtonProps<View>) {
  const [isOpen, setIsOpen] = useState(false);
  const [first, ...others] = views;
  if (!first) return null;
  if (others.length === 0) return <ViewSettingsGear label={label} onPress={() => onOpen(first)} />;
  return (
    <ActionMenu
      open={isOpen}
      onOpenChange={setIsOpen}
      trigger={<Icon name="gear" />}
      triggerLabel={label}
      triggerClassName="inline-flex size-7 shrink-0 cursor-pointer items-center justify-center rounded-md text-base text-muted transition-colors hover:bg-surface-hover hover:text-ink data-[state=open]:bg-surface-press data-[state=open]:text-ink"
      rows={views.map((view) => ({ key: view.id, label: view.name, run: () => onOpen(view) }))}
    />
  );
}
