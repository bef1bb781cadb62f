import { useRefusalToast } from '@velmora/app-shared/toast/use-refusal-toast';
import { createLatestGate } from '@velmora/core/async/latest-gate';
import { earlyIds } from '@velmora/core/http/early-ids';
import { writeIn } from '@velmora/core/web/first-box';
import { isImeKey } from '@velmora/core/web/keyboard/ime-key';
import { isWritingAhead } from '@velmora/core/web/write-ahead';
import { useIsMounted } from '@velmora/hooks/shared/use-is-mounted';
import { useUnsavedForm } from '@velmora/hooks/shared/use-unsaved-work';
import { TextInput } from '@velmora/ui/form/text-box/text-input';
import { Tooltip } from '@velmora/ui/tooltip/tooltip';
import { useLayoutEffect, useRef, useState } from 'react';
import { useStore } from 'zustand';
import { useEditorStore } from '../contexts/editor-context';

/**
 * The name of the open workflow. A press changes it into an input. For a new workflow or a copy, it is an input at
 * first. Use the workflow's first id as its key.
 */
export function WorkflowName() {
  const editor = useEditorStore();
  const name = useStore(editor, ({ workflow }) => workflow?.name ?? '');
  const mayEdit = useStore(editor, ({ workflow }) => workflow?.may_edit === true);
  const [id] = useState(() => editor.getState().workflow?.id ?? '');
  const [state, setState] = useState<'closed' | 'editing' | 'closed by a key'>(
    earlyIds.isAwaited(id) || isWritingAhead() ? 'editing' : 'closed',
  );
  // The new name is shown until the site has responded, so that the old one does not flash.
  const [sent, setSent] = useState<string | null>(null);
  const [refused, setRefused] = useState<string | null>(null);
  useUnsavedForm({ hasUnsaved: refused !== null, words: () => refused ?? '' });
  const [renames] = useState(createLatestGate);
  const isMounted = useIsMounted();
  const showRefusal = useRefusalToast();

  const end = async (typed: string, byKey: boolean) => {
    setState(byKey ? 'closed by a key' : 'closed');
    setRefused(null);
    // If the input is removed because another workflow was opened, it may lose the focus only now.
    if (typed.trim() === '' || editor.getState().workflow?.id !== earlyIds.currentId(id)) return;
    const isNewest = renames.begin();
    setSent(typed);
    const refusal = await editor.getState().rename(typed);
    if (isNewest()) setSent(null);
    if (!isMounted() || !editor.getState().isOpen(id)) return showRefusal(refusal, typed);
    if (refusal === null) return;
    // The next time, the input opens with the refused name, so that it can be corrected.
    if (isNewest()) setRefused(typed);
    else editor.getState().dismissError();
  };

  if (state === 'editing')
    return (
      <>
        <h1 className="sr-only">{name}</h1>
        <NameBox
          name={refused ?? sent ?? name}
          isUnsaved={refused !== null}
          onEnd={(typed, byKey) => void end(typed, byKey)}
        />
      </>
    );
  return (
    <h1 className="-ml-2 flex text-base font-semibold">
      <Tooltip content={mayEdit ? '按一下改名' : name}>
        <button
          type="button"
          autoFocus={state === 'closed by a key'}
          onClick={() => {
            if (mayEdit) setState('editing');
          }}
          className="min-w-0 cursor-pointer truncate rounded-md px-2 py-1 text-left hover:bg-surface-hover"
        >
          {sent ?? name}
        </button>
      </Tooltip>
    </h1>
  );
}

interface NameBoxProps {
  name: string;
  /** Whether the site does not have `name` yet. */
  isUnsaved: boolean;
  onEnd: (typed: string, byKey: boolean) => void;
}

/** Calls `onEnd` with an empty text if there is nothing to save. */
function NameBox({ name, isUnsaved, onEnd }: NameBoxProps) {
  const [opened] = useState(name);
  const [words, setWords] = useState(opened);
  const hasEnded = useRef(false);
  const box = useRef<HTMLInputElement>(null);
  useLayoutEffect(() => writeIn(box.current!), []);
  const end = (typed: string, byKey: boolean) => {
    // Enter and Escape remove the input, which then also loses the focus. That must not end it a second time.
    if (hasEnded.current) return;
    hasEnded.current = true;
    // The workflow may have got another name while the input was open, which an unchanged text must not replace.
    onEnd(typed === opened && !isUnsaved ? '' : typed, byKey);
  };
  return (
    <TextInput
      ref={box}
      aria-label="工作流名稱"
      value={words}
      onChange={(typed) => setWords(String(typed))}
      onFocus={(event) => event.currentTarget.select()}
      onKeyDown={(event) => {
        if (isImeKey(event.nativeEvent) || (event.key !== 'Enter' && event.key !== 'Escape')) return;
        // The focus moves to the name, and the same Enter would press it.
        event.preventDefault();
        end(event.key === 'Enter' ? event.currentTarget.value : '', true);
      }}
      onBlur={(event) => end(event.currentTarget.value, false)}
      className="-ml-2 w-full max-w-96 px-2 py-1 text-base font-semibold"
    />
  );
}
