/*
 * A minimal form for tests of leaving with unsaved work and of signing out.
 */
import { useUnsavedForm } from '@velmora/hooks/shared/use-unsaved-work';
import { useWorkspaceServices } from '@velmora/shell/services/workspace-services-context';
import { useState } from 'react';

export const FORM_APP_QUESTION = '還有沒儲存的變更，確定要離開嗎？';

/** A small app whose form is unsaved from the first letter until it is saved. */
export function FormApp() {
  const [text, setText] = useState('');
  const [saved, setSaved] = useState('');
  // Without services, or without their `signOut`, the 登出 button does nothing.
  const services = useWorkspaceServices();
  // Compares with the text last saved, not with whether anything was typed: typing "a" and
  // deleting it again leaves nothing unsaved.
  useUnsavedForm({ hasUnsaved: text !== saved, question: FORM_APP_QUESTION });

  return (
    <main className="flex h-full flex-col items-start gap-4 p-4">
      <input
        aria-label="內容"
        value={text}
        onChange={(event) => setText(event.target.value)}
        className="rounded-md border border-edge px-2.5 py-1.5"
      />
      <button type="button" onClick={() => setSaved(text)}>
        儲存
      </button>
      <button type="button" onClick={() => services?.signOut?.()}>
        登出
      </button>
    </main>
  );
}
