import { modeToggleLabel } from '@velmora/core/document/page-mode';
import type { PageModeStore } from '@velmora/hooks/document/mode/page-mode-store';
import { useStore } from 'zustand';
import { BarButton } from './bar-button';

export interface ModeToggleProps {
  modeStore: PageModeStore;
  archived: boolean;
  locked: boolean;
  canEdit: boolean;
}

export function ModeToggle({ modeStore, archived, locked, canEdit }: ModeToggleProps) {
  const { mode, toggle } = useStore(modeStore);
  const { text, ...look } = modeToggleLabel({ archived, locked, canEdit, mode });
  return (
    <BarButton {...look} disabled={locked || !canEdit} onClick={toggle}>
      {text}
    </BarButton>
  );
}
