/*
 * Gives the file view and the diff view one shared window. It shows a spinner while the answer is
 * null, the words of the refusal if the read failed, and otherwise whatever the caller draws.
 */
import { folderRefusalWords } from '@velmora/core/coding/local-folder-words';
import type { LocalFolderAnswer } from '@velmora/core/platform/local-folder-answer';
import { StatusText } from '@velmora/ui/form/status-text';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { Spinner } from '@velmora/ui/status/spinner';
import type { ReactNode } from 'react';

export interface FileWindowProps<Value> {
  path: string;
  testId: string;
  /** Null until the response arrives. */
  answer: LocalFolderAnswer<Value> | null;
  /**
   * Called only with the value of a successful answer, so it needs no handling for waiting or
   * failure.
   */
  draw(value: Value): ReactNode;
  onClose(): void;
}

/** The window that shows one file or its diff. */
export function FileWindow<Value>({ path, testId, answer, draw, onClose }: FileWindowProps<Value>) {
  // The modal body does not scroll here. The min-h-0 column can shrink, which leaves scrolling to
  // the drawn content.
  return (
    <ModalShell title={path} widthClass="max-w-4xl" bodyScrolls={false} closesOnBackdrop onClose={onClose}>
      <div data-test={testId} className="flex min-h-0 flex-col gap-2">
        {answer === null && (
          <div role="status" aria-label="載入中" className="flex justify-center py-8">
            <Spinner size="6" tone="quiet" />
          </div>
        )}
        {answer && (answer.ok ? draw(answer.value) : <StatusText>{folderRefusalWords(answer)}</StatusText>)}
      </div>
    </ModalShell>
  );
}
