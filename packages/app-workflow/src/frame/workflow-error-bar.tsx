import { ErrorStrip } from '@velmora/app-shared/layout/notice-strip';
import { useStore } from 'zustand';
import { useEditorStore } from '../contexts/editor-context';

export function WorkflowErrorBar() {
  const editor = useEditorStore();
  const error = useStore(editor, (state) => state.error);
  return <ErrorStrip text={error} onClose={editor.getState().dismissError} />;
}
