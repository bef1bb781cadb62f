/*
 * Shows one output's text as a reply message in a modal, with a button that copies the same string
 * the message is drawn from. It keeps no open state of its own: the modal and the close button
 * both call `onClose`, and the owner must then stop rendering it.
 */
import {
  OUTPUT_CLOSE_LABEL,
  OUTPUT_COPIED_LABEL,
  OUTPUT_COPY_LABEL,
} from '@velmora/core/ai-agent/task/task-panel-words';
import type { TaskOutput } from '@velmora/core/ai-agent/task/task-rows';
import { useCopy } from '@velmora/hooks/shared/use-copy';
import { Button } from '@velmora/ui/button/button';
import { ModalShell } from '@velmora/ui/modal/modal-shell';

import { MessageText } from '../../conversation/text/message-text';

/** Shows a text output like a page. It can be copied as Markdown. */
export function TaskOutputDialog({ output, onClose }: { output: TaskOutput; onClose(): void }) {
  const { copy, justCopied } = useCopy();
  // An output without content is treated as empty text, so that copying and drawing both receive a
  // string.
  const markdown = output.content ?? '';

  return (
    <ModalShell
      title={output.title}
      onClose={onClose}
      widthClass="max-w-5xl"
      bodyClass="px-6 py-5"
      windowScroll
      footer={
        <>
          <Button variant="quiet" data-test="task-output-copy" onClick={() => void copy(markdown)}>
            {justCopied() ? OUTPUT_COPIED_LABEL : OUTPUT_COPY_LABEL}
          </Button>
          <Button data-test="task-output-close" onClick={() => onClose()}>
            {OUTPUT_CLOSE_LABEL}
          </Button>
        </>
      }
    >
      <div data-test="task-output-content">
        <MessageText isReply text={markdown} />
      </div>
    </ModalShell>
  );
}
