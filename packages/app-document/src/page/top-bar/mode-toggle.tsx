/*
 * Shows the button that switches between reading and editing. It follows the mode in the store,
 * but leaves the switching to `onToggle`.
 */
import { modeToggleLabel } from '@velmora/core/document/page-mode';
import type { PageModeStore } from '@velmora/hooks/document/mode/page-mode-store';
import { useStore } from 'zustand';
import { BarButton } from './bar-button';

export interface ModeToggleProps {
  modeStore: PageModeStore;
  onToggle: () => void;
  archived: boolean;
  locked: boolean;
  canEdit: boolean;
}

export function ModeToggle({ modeStore, onToggle, archived, locked, canEdit }: ModeToggleProps) {
  const mode = useStore(modeStore, (state) => state.mode);
  // `text` becomes the button's content and the rest its props. `archived` affects only the label
  // here; `locked` and `canEdit` also disable the button.
  const { text, ...look } = modeToggleLabel({ archived, locked, canEdit, mode });
  return (
    <BarButton {...look} disabled={locked || !canEdit} onClick={onToggle}>
      {text}
    </BarButton>
  );
}
