import { Button } from '@velmora/ui/button/button';
import { useStore } from 'zustand';
import { useEditorStore } from '../contexts/editor-context';

export function SaveButton() {
  const editor = useEditorStore();
  const saving = useStore(editor, (state) => state.saving);
  return (
    <Button disabled={saving} onClick={() => void editor.getState().save()}>
      {saving ? '儲存中…' : '儲存'}
    </Button>
  );
}
