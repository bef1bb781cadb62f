import { tellScreenReader } from '@velmora/core/web/tell-screen-reader';
import { Button } from '@velmora/ui/button/button';
import { useStore } from 'zustand';
import { useEditorStore } from '../contexts/editor-context';
import { useOverwriteMark } from '../contexts/use-overwrite-mark';

export function SaveButton() {
  const editor = useEditorStore();
  const saving = useStore(editor, (state) => state.saving);
  const mark = useOverwriteMark('save');
  const save = async () => {
    // The button goes with the last change, so a screen reader would say nothing.
    if (await editor.getState().save()) tellScreenReader('已儲存');
  };
  return (
    <Button {...mark} disabled={saving} onClick={() => void save()}>
      {saving ? '儲存中…' : '儲存'}
    </Button>
  );
}
