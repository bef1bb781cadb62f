/*
 * Shows the undo and redo buttons of the editor. The current position, the recorded steps and the
 * versions of the design together decide which button is enabled, and a press calls the matching
 * function of the history store. Without a history, the same two buttons are shown disabled, so
 * the layout does not change.
 */
import type { EditFileVersion } from '@velmora/core/media-editor/image-editor/edit-file';
import { canStepBack, canStepForward } from '@velmora/core/media-editor/image-editor/history-steps';
import type { EditorHistory } from '@velmora/hooks/media-editor/image-editor/editor-history';
import { useEditorHistoryStore } from '@velmora/hooks/media-editor/image-editor/use-editor-history';
import { Button } from '@velmora/ui/button/button';
import { Icon } from '@velmora/ui/button/icon';
import { DisabledTooltip } from '@velmora/ui/tooltip/disabled-tooltip';

export interface HistoryStepButtonsProps {
  history: EditorHistory | null;
  /** The versions of the open design. The undo steps continue with them. */
  versions: readonly EditFileVersion[];
}

export function HistoryStepButtons({ history, versions }: HistoryStepButtonsProps) {
  // The component below subscribes to the store with a hook, and hooks may not be called
  // conditionally. The null case is therefore handled here, before that component is rendered.
  if (!history) return <StepButtons canUndo={false} canRedo={false} onUndo={() => {}} onRedo={() => {}} />;
  return <StepsOf history={history} versions={versions} />;
}

function StepsOf({
  history,
  versions,
}: { history: EditorHistory } & Pick<HistoryStepButtonsProps, 'versions'>) {
  // Selects the whole state, so the buttons are checked again after every change of the history.
  const { at, steps, baseVersionId, baseIsFirstStep, undo, redo } = useEditorHistoryStore(
    history,
    (state) => state,
  );
  // Both checks get the same base, so that back and forward agree on where the undo steps meet the
  // saved versions.
  const base = { versions, baseVersionId, baseIsFirstStep };
  return (
    <StepButtons
      canUndo={canStepBack(at, base)}
      canRedo={canStepForward(at, steps.length, base)}
      onUndo={() => void undo()}
      onRedo={() => void redo()}
    />
  );
}

export interface StepButtonsProps {
  canUndo: boolean;
  canRedo: boolean;
  onUndo(): void;
  onRedo(): void;
}

/**
 * Knows nothing about the history, which is why it can serve both the real and the empty case.
 */
function StepButtons({ canUndo, canRedo, onUndo, onRedo }: StepButtonsProps) {
  return (
    <div className="flex gap-2">
      <StepButton label="撤銷" keys="Ctrl+Z" icon="undo" isOn={canUndo} onClick={onUndo} />
      <StepButton label="重做" keys="Ctrl+Shift+Z" icon="redo" isOn={canRedo} onClick={onRedo} />
    </div>
  );
}

interface StepButtonProps {
  label: string;
  /**
   * Only words for the tooltip, as in "撤銷 (Ctrl+Z)". Changing them does not change which keys
   * work.
   */
  keys: string;
  icon: string;
  isOn: boolean;
  onClick(): void;
}

function StepButton({ label, keys, icon, isOn, onClick }: StepButtonProps) {
  return (
    <DisabledTooltip content={`${label} (${keys})`} className="flex flex-1">
      <Button variant="outline" className="grow" disabled={!isOn} onClick={onClick}>
        <Icon name={icon} className="text-lg/none" />
        {label}
      </Button>
    </DisabledTooltip>
  );
}
