/*
 * Shows the arguments and the result of an unfolded tool call. The texts come either from the part
 * itself or from a fetch by the call's address, and both paths end in the same memoized view.
 * While a fetch has no detail to show, a short note takes the view's place.
 */
import type { ToolPart } from '@velmora/core/ai-agent/reply/reply-parts';
import type { ToolStatus } from '@velmora/core/ai-agent/reply/tool-call';
import type { ToolCallAddress } from '@velmora/core/ai-agent/reply/tool-call-address';
import { TOOL_CALL_DETAIL_WORDS as WORDS } from '@velmora/core/ai-agent/reply/tool-call-words';
import { drawnJsonText } from '@velmora/core/json/readable-json';
import { NEEDS_CONNECTION_TO_VIEW_WORDS } from '@velmora/core/platform/offline-words';
import { useToolCallDetail } from '@velmora/hooks/conversation/use-tool-call-detail';
import { memo } from 'react';

const INDENT_CLASS = 'mb-2 ml-4.5';

/**
 * Has an entry for each state of the fetch except `ready`, because the state is used directly as
 * the key.
 */
const NOTES = {
  loading: WORDS.loading,
  failed: WORDS.failed,
  'needs-connection': NEEDS_CONNECTION_TO_VIEW_WORDS,
};

export interface ToolCallProps {
  part: ToolPart;
  /** The reply that contains the call. */
  source: Omit<ToolCallAddress, 'position'>;
}

/** A streaming reply contains the texts of its calls. Those of a saved call are fetched. */
export function OpenedToolCall({ part, source }: ToolCallProps) {
  // The fetch happens only if both texts are `undefined`. A streaming call with arguments but no
  // result yet takes the path below, with null as its result. The hook that fetches sits in a
  // component of its own, because hooks cannot be called conditionally.
  if (part.arguments === undefined && part.result === undefined)
    return <SavedToolCall {...source} position={part.position} />;
  return (
    <ToolCallDetailView
      status={part.status}
      arguments={part.arguments ?? null}
      result={part.result ?? null}
    />
  );
}

function SavedToolCall(address: ToolCallAddress) {
  const reading = useToolCallDetail(address);
  if (reading.state !== 'ready') return <DetailNote words={NOTES[reading.state]} />;
  const { status, arguments: given, result } = reading.detail;
  return <ToolCallDetailView status={status} arguments={given} result={result} />;
}

// The texts can be long, and a streaming reply is rendered again for every word.
const ToolCallDetailView = memo(function ToolCallDetailView(texts: {
  /**
   * These props are strings or null, which compare by value, so `memo` skips the render until one
   * of them changes. A new object passed on each render would defeat it.
   */
  status: ToolStatus;
  arguments: string | null;
  result: string | null;
}) {
  // A missing result means different things: a `failed` call gets the words for no result, a
  // `running` one those for no result yet. Missing arguments leave out their whole section.
  const hasEnded = texts.status !== 'running' && texts.status !== 'asked';
  const noResult = hasEnded ? WORDS.noResult : WORDS.noResultYet;
  return (
    <div className={`${INDENT_CLASS} flex flex-col gap-2 pt-1`}>
      {texts.arguments !== null && (
        <DetailPart heading={WORDS.arguments} text={drawnJsonText(texts.arguments)} />
      )}
      <DetailPart
        heading={WORDS.result}
        text={texts.result === null ? noResult : drawnJsonText(texts.result)}
      />
    </div>
  );
});

function DetailPart({ heading, text }: { heading: string; text: string }) {
  return (
    <div>
      <p className="mb-1 text-xs text-muted">{heading}</p>
      <pre className="max-h-60 overflow-y-auto rounded-md bg-surface px-3 py-2 text-xs/5 wrap-anywhere whitespace-pre-wrap">
        {text}
      </pre>
    </div>
  );
}

function DetailNote({ words }: { words: string }) {
  return <p className={`${INDENT_CLASS} text-xs text-muted`}>{words}</p>;
}
