import { Button } from '@velmora/ui/button/button';
import { useStore } from 'zustand';
import { useEditorStore } from '../contexts/editor-context';
import { useOverwriteMark } from '../contexts/use-overwrite-mark';

export function SaveButton() {
  const editor = useEditorStore();
  const saving = useStore(editor, (state) => state.saving);
  const mark = useOverwriteMark('save');
  return (
    <Button {...mark} disabled={saving} onClick={() => void editor.getState().save()}>
      {saving ? '儲存中…' : '儲存'}
    </Button>
  );
}
