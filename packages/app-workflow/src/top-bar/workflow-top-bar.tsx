import { earlyIds } from '@velmora/core/http/early-ids';
import { useGraph } from '@velmora/hooks/workflow/graph/use-graph';
import { UnsavedMark } from '@velmora/ui/status/unsaved-mark';
import { useStore } from 'zustand';
import { useEditorStore } from '../contexts/editor-context';
import { ActiveSwitch } from './active-switch';
import { MoreMenu } from './more-menu';
import { RunButton } from './run-button';
import { SaveButton } from './save-button';
import { WorkflowName } from './workflow-name';

/** Each part reads its own data, so that an edit on the canvas renders only the unsaved mark and 「儲存」. */
export function WorkflowTopBar() {
  const editor = useEditorStore();
  const id = useStore(editor, ({ workflow }) => workflow && earlyIds.firstId(workflow.id));
  const mayEdit = useStore(editor, ({ workflow }) => workflow?.may_edit === true);
  const isUnsaved = useGraph(editor.getState().graph, ({ isDirty }) => isDirty);

  return (
    // In a narrow window the bar scrolls, but not the canvas below.
    <header className="shrink-0 overflow-x-auto border-b border-line [scrollbar-width:none]">
      {/* It gets the focus when 「儲存」 goes. */}
      <div
        role="group"
        aria-label="工作流的按鈕"
        className="flex h-12 w-max min-w-full items-center gap-2 px-4"
      >
        <div className="mr-auto w-0 min-w-24 grow">
          <WorkflowName key={id} />
        </div>
        {isUnsaved && <UnsavedMark className="mx-1" />}
        {isUnsaved && mayEdit && <SaveButton />}
        <RunButton />
        {mayEdit && <ActiveSwitch />}
        <MoreMenu key={id} />
      </div>
    </header>
  );
}
