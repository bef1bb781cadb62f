import { MainShell } from '@velmora/app-shared/layout/main-shell';
import { useStore } from 'zustand';
import { useEditorStore } from '../contexts/editor-context';
import { WORKFLOW_FRAME_SHAPE } from './workflow-frame-shape';

export function WorkflowFrame() {
  const editor = useEditorStore();
  const name = useStore(editor, ({ workflow }) => workflow?.name);
  return (
    <MainShell {...WORKFLOW_FRAME_SHAPE} sidebar={null}>
      <h1>{name}</h1>
    </MainShell>
  );
}
