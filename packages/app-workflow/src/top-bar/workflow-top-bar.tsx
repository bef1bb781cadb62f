import { earlyIds } from '@velmora/core/http/early-ids';
import { tellScreenReader } from '@velmora/core/web/tell-screen-reader';
import { activeWord } from '@velmora/core/workflow/list/workflow-list';
import { useGraph } from '@velmora/hooks/workflow/graph/use-graph';
import { Button } from '@velmora/ui/button/button';
import { Toggle } from '@velmora/ui/form/choices/toggle';
import { UnsavedMark } from '@velmora/ui/status/unsaved-mark';
import { useStore } from 'zustand';
import { useEditorStore } from '../contexts/editor-context';
import { useOverwriteMark } from '../contexts/use-overwrite-mark';
import { MoreMenu } from './more-menu';
import { RunButton } from './run-button';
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
      {/* This group gets the focus when the button 「儲存」 disappears. */}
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

export function SaveButton() {
  const editor = useEditorStore();
  const saving = useStore(editor, (state) => state.saving);
  const mark = useOverwriteMark('save');
  const save = async () => {
    // The button disappears when everything is saved, so a screen reader would say nothing.
    if (await editor.getState().save()) tellScreenReader('已儲存');
  };
  return (
    <Button {...mark} disabled={saving} onClick={() => void save()}>
      {saving ? '儲存中…' : '儲存'}
    </Button>
  );
}

/** Whether the workflow's triggers start it automatically. The switch moves when the site has responded. */
export function ActiveSwitch() {
  const editor = useEditorStore();
  const isActive = useStore(editor, ({ workflow }) => workflow?.is_active === true);
  return (
    <label className="flex shrink-0 cursor-pointer items-center gap-2 px-2 text-sm">
      <Toggle pressed={isActive} onPressedChange={() => void editor.getState().toggleActive()} />
      {activeWord(isActive)}
    </label>
  );
}
