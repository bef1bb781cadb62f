/*
 * Shows the normal and manage modes as two tabs. The value comes from the selection store, so the
 * tabs follow a change made elsewhere.
 */
import {
  MANAGE_MODE_LABEL,
  MODE_LABEL,
  NORMAL_MODE_LABEL,
} from '@velmora/core/media-editor/asset/asset-words';
import { useAssetSelection } from '@velmora/hooks/media-editor/asset/use-asset-selection';
import { useMediaEditor } from '@velmora/hooks/media-editor/frame/media-editor-context';
import { Icon } from '@velmora/ui/button/icon';
import { SegmentedTabs } from '@velmora/ui/tabs/segmented-tabs';

const MODES = [
  { value: 'normal', label: NORMAL_MODE_LABEL, icon: <Icon name="eye" /> },
  { value: 'manage', label: MANAGE_MODE_LABEL, icon: <Icon name="checkSquare" /> },
] as const;

/**
 * The mode is changed with a toggle, so a pick of the current mode has to be ignored. Otherwise it
 * would switch to the other mode.
 */
export function ModeToggle() {
  const { selection } = useMediaEditor().stores;
  const mode = useAssetSelection(selection, ({ manageMode }) => (manageMode ? 'manage' : 'normal'));
  return (
    <SegmentedTabs
      label={MODE_LABEL}
      tabs={MODES}
      value={mode}
      onValueChange={(picked) => picked !== mode && selection.getState().toggleManageMode()}
    />
  );
}
