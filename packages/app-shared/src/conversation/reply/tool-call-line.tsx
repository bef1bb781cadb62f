import type { ToolPart } from '@velmora/core/ai-agent/reply/reply-parts';
import {
  toolCallLineName,
  toolCallMarkOf,
  toolCallSubjectOf,
  toolCallTitleOf,
  toolStatusWords,
} from '@velmora/core/ai-agent/reply/tool-call-words';
import { cn } from '@velmora/core/look/cn';
import { Spinner } from '@velmora/ui/status/spinner';
import { useState } from 'react';
import { FoldButton } from './fold-button';
import { OpenedToolCall, type ToolCallProps } from './opened-tool-call';

/** One tool call of a reply, with its name, subject and status. It unfolds to the arguments and the result. */
export function ToolCallLine({ part, source }: ToolCallProps) {
  const [open, setOpen] = useState(false);
  const statusWords = toolStatusWords(part.status);
  const subject = toolCallSubjectOf(part);
  return (
    <div>
      <FoldButton
        open={open}
        onToggle={setOpen}
        aria-label={`${toolCallLineName(part)} ${statusWords}`.trim()}
      >
        <ToolCallMark part={part} />
        <span className="shrink-0 text-ink">{toolCallTitleOf(part)}</span>
        {subject && <span className="truncate">· {subject}</span>}
        {statusWords && (
          <span className={cn('ml-1.5 shrink-0', part.status === 'asked' && 'text-warning-ink')}>
            {statusWords}
          </span>
        )}
      </FoldButton>
      {open && <OpenedToolCall part={part} source={source} />}
    </div>
  );
}

/** The mark has the same width for every status, so that all titles start at the same place. */
function ToolCallMark({ part: { status } }: { part: ToolPart }) {
  return (
    <span
      aria-hidden
      className={cn(
        'flex w-4 shrink-0 justify-center text-xs',
        status === 'failed' ? 'text-danger-ink' : 'text-success-ink',
      )}
    >
      {status === 'running' ? <Spinner size="3.5" tone="quiet" /> : toolCallMarkOf(status)}
    </span>
  );
}
