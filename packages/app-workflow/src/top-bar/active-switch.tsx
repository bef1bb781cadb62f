import { activeWord } from '@velmora/core/workflow/list/workflow-list';
import { Toggle } from '@velmora/ui/form/choices/toggle';
import { useStore } from 'zustand';
import { useEditorStore } from '../contexts/editor-context';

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
