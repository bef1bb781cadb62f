import { errorMessage } from '@velmora/core/http/failure-lines';
import type { MemoryFact } from '@velmora/core/settings/memory/memory-requests';
import {
  CANCEL_MEMORY_EDIT_WORDS,
  DELETE_MEMORY_WORDS,
  EDIT_MEMORY_WORDS,
  factNumberWords,
  MEMORY_SAVE_FAILED,
  SAVE_MEMORY_WORDS,
} from '@velmora/core/settings/memory/memory-words';
import { useMemoryFactEdit } from '@velmora/hooks/settings/memory/use-memory';
import { useUnsavedForm } from '@velmora/hooks/shared/use-unsaved-work';
import { Button } from '@velmora/ui/button/button';
import { Textarea } from '@velmora/ui/form/text-box/textarea';
import { focusBeside } from '@velmora/ui/button/focus-beside';
import { FailureLine } from '../failure-line';

export function MemoryFactRow({ fact }: { fact: MemoryFact }) {
  const edit = useMemoryFactEdit(fact);
  const { draft } = edit;
  useUnsavedForm({ hasUnsaved: edit.hasUnsaved, words: () => draft ?? '' });

  return (
    <li className="space-y-1 pt-3 pb-2">
      <div className="flex items-baseline gap-3">
        <span className="min-w-6 shrink-0 text-xs text-muted">{factNumberWords(fact.number)}</span>
        {draft === null ? (
          <p className="min-w-0 whitespace-pre-wrap">{fact.text}</p>
        ) : (
          // There is no length limit, because the input counts an emoji as two characters and the site as one.
          <Textarea
            ref={focusAtEnd}
            aria-label={EDIT_MEMORY_WORDS}
            rows={2}
            value={draft}
            onChange={edit.setDraft}
          />
        )}
      </div>
      <div className="flex justify-end gap-1">
        <Button
          variant="quiet"
          size="toolbar"
          data-test="memory-edit"
          onClick={draft === null ? edit.startEditing : edit.cancelEditing}
        >
          {draft === null ? EDIT_MEMORY_WORDS : CANCEL_MEMORY_EDIT_WORDS}
        </Button>
        {/* Without these keys, the focus would move from 儲存 to 刪除, where a second Enter would delete the fact. */}
        {draft === null ? (
          <Button
            key="delete"
            variant="quiet"
            size="toolbar"
            disabled={edit.isRemoving}
            onClick={({ currentTarget }) => {
              focusNextFact(currentTarget);
              edit.remove();
            }}
          >
            {DELETE_MEMORY_WORDS}
          </Button>
        ) : (
          <Button
            key="save"
            size="toolbar"
            disabled={draft.trim() === '' || edit.isSaving}
            onClick={() => edit.save(draft)}
          >
            {SAVE_MEMORY_WORDS}
          </Button>
        )}
      </div>
      <FailureLine words={edit.error && errorMessage(edit.error, MEMORY_SAVE_FAILED)} />
    </li>
  );
}

/** The browser puts the caret of a new textarea before its text, and only the focus scrolls a long text to the caret. */
function focusAtEnd(box: HTMLTextAreaElement | null): void {
  box?.setSelectionRange(box.textLength, box.textLength);
  box?.focus();
}

/** Focuses 編輯 and not 刪除, where a second Enter would delete that fact too. */
function focusNextFact(pressed: HTMLButtonElement): void {
  const list = pressed.closest('ul');
  focusBeside(
    pressed.closest('li'),
    // Facts that are being deleted are skipped, because they will disappear too.
    list?.querySelectorAll<HTMLButtonElement>('li:not(:has(:disabled)) [data-test=memory-edit]') ?? [],
    list?.parentElement?.querySelector('textarea'),
  );
}
