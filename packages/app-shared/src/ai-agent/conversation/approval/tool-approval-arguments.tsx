/*
 * Lets the person unfold the raw arguments of a requested call. The text is made in three steps:
 * `drawnJson` turns the value into text, `toFoldedText` works on that text, and `inWrittenOrder`
 * isolates right-to-left words, which must come last because it returns elements and no longer a
 * string.
 */
import type { ToolApprovalRequest } from '@velmora/core/ai-agent/approval/tool-approval';
import { TOOL_APPROVAL_ARGUMENTS_WORDS as WORDS } from '@velmora/core/ai-agent/approval/tool-approval-request';
import { cn } from '@velmora/core/look/cn';
import { drawnJson } from '@velmora/core/json/readable-json';
import { toFoldedText } from '@velmora/core/text/visible-text';
import { useState } from 'react';
import { ConversationIcon } from '../../../conversation/conversation-icon';
import { inWrittenOrder } from './as-written';

/** The exact input that the model wrote for a call, behind a toggle. */
export function ToolApprovalArguments({ request }: { request: ToolApprovalRequest }) {
  // Belongs to this one request, so several calls on a card open and close independently. While it
  // is false, the `pre` is not rendered and the arguments are not converted at all.
  const [isOpen, setOpen] = useState(false);
  return (
    <>
      <button
        type="button"
        aria-expanded={isOpen}
        data-test="tool-approval-arguments-toggle"
        onClick={() => setOpen(!isOpen)}
        className="flex cursor-pointer items-center gap-1 rounded-sm text-xs/6 text-muted transition-colors hover:text-ink"
      >
        <ConversationIcon
          name="chevron-right"
          size="3"
          className={cn('transition-transform', isOpen && 'rotate-90')}
        />
        {isOpen ? WORDS.hide : WORDS.show}
      </button>
      {isOpen && (
        <pre
          data-test="tool-approval-arguments"
          className="max-h-60 overflow-y-auto rounded-md bg-surface px-3 py-2 font-mono text-xs/5 wrap-anywhere whitespace-pre-wrap"
        >
          {inWrittenOrder(toFoldedText(drawnJson(request.arguments)))}
        </pre>
      )}
    </>
  );
}
