/*
 * Asks before a workflow is copied, and warns if the open graph has unsaved changes, which the
 * copy will not contain. The parent holds the open state and handles both answers.
 */
import { useGraph } from '@velmora/hooks/workflow/graph/use-graph';
import { StatusText } from '@velmora/ui/form/status-text';
import { ConfirmDialog } from '@velmora/ui/modal/confirm-dialog';
import { useEditorStore } from '../contexts/editor-context';

export interface CopyQuestionProps {
  open: boolean;
  name: string;
  onConfirm: () => void;
  onCancel: () => void;
}

export function CopyQuestion({ name, ...question }: CopyQuestionProps) {
  // Follows the graph's store, so the warning disappears once the changes are saved.
  const isUnsaved = useGraph(useEditorStore().getState().graph, ({ isDirty }) => isDirty);
  return (
    <ConfirmDialog
      {...question}
      title="建立複本"
      confirmLabel="建立複本"
      message={`複本會叫做「${name}（複本）」，放在你的「私人」，一開始是停用的。`}
    >
      {isUnsaved && (
        <StatusText tone="warning">
          還沒儲存的變更不會複製過去。畫面會換去複本，這些變更就不見了。要一起帶過去，請先按「儲存」。
        </StatusText>
      )}
    </ConfirmDialog>
  );
}
