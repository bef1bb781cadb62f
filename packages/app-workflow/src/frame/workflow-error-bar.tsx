/*
 * Shows a failed creation and the editor's last error as two independent strips. The first offers
 * another try and has no close button, and the second can be dismissed.
 */
import { ErrorStrip, NoticeStrip } from '@velmora/app-shared/layout/notice-strip';
import { NEW_WORKFLOW_NAME } from '@velmora/core/workflow/list/workflow-list';
import { useUnsavedForm } from '@velmora/hooks/shared/use-unsaved-work';
import { Button } from '@velmora/ui/button/button';
import { useStore } from 'zustand';
import { useEditorStore } from '../contexts/editor-context';

export function WorkflowErrorBar() {
  const editor = useEditorStore();
  const error = useStore(editor, (state) => state.error);
  const notCreated = useStore(editor, (state) => state.notCreated);
  const name = useStore(editor, ({ workflow }) => workflow?.name ?? '');
  // Only a failed creation with a changed name counts as unsaved work. A workflow that still has
  // the default name can be left without this form reporting anything.
  useUnsavedForm({ hasUnsaved: notCreated !== null && name !== NEW_WORKFLOW_NAME, words: () => name });

  return (
    <>
      {notCreated && (
        <NoticeStrip
          tone="error"
          role="alert"
          action={
            <Button variant="outline" onClick={notCreated.tryAgain}>
              再試一次
            </Button>
          }
        >
          {notCreated.line}
        </NoticeStrip>
      )}
      <ErrorStrip text={error} onClose={editor.getState().dismissError} />
    </>
  );
}
