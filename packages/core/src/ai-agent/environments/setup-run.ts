import type * as v from 'valibot';

import { commandRecordTime, exitCodeWords, STATUS_SEPARATOR } from '../../coding/command-record-words';
import { isPlainRecord } from '../../value/is-plain-record';
import { textOrNull } from '../../text/text-or-null';
import type { setupRunShape } from './conversation-sandbox-endpoint';
import { ENVIRONMENT_SETUP_WORDS } from './environment-setup-words';

/** One run of a Cloud Environment's Setup Script. `label` names its state, so that an unknown one can be shown too. */
export interface SetupRun {
  state: string;
  label: string | null;
  /** Why the run did not start. */
  reason: string | null;
  exitCode: number | null;
  output: string | null;
  startedAt: string | null;
  endedAt: string | null;
  conversation: { title: string | null } | null;
}

export interface ShownSetupRun {
  status: string;
  /** Null if no output box is shown. */
  output: string | null;
  conversation: string | null;
}

const STATES_WITH_NO_OUTPUT = ['running', 'not_run'];

export function setupRunOf(answer: v.InferOutput<typeof setupRunShape> | null | undefined): SetupRun | null {
  if (!answer) return null;

  return {
    state: answer.state,
    label: answer.label,
    reason: answer.reason,
    exitCode: answer.exit_code,
    output: answer.output,
    startedAt: answer.started_at,
    endedAt: answer.ended_at,
    conversation: isPlainRecord(answer.conversation)
      ? { title: textOrNull(answer.conversation.title) }
      : null,
  };
}

/**
 * What the screen shows of a run. `shownLastSetupRun` adds the name of the conversation, for places outside of it.
 */
export function shownSetupRun(run: SetupRun | null): ShownSetupRun | null {
  if (!run) return null;

  const output = STATES_WITH_NO_OUTPUT.includes(run.state)
    ? null
    : run.output || ENVIRONMENT_SETUP_WORDS.noOutput;
  return { status: setupRunStatusLine(run), output, conversation: null };
}

export function setupRunStatusLine({ state, label, reason, exitCode, startedAt }: SetupRun): string {
  return [
    label,
    state === 'failed' && exitCode !== null && exitCodeWords(exitCode),
    state === 'not_run' && reason,
    startedAt && commandRecordTime(startedAt),
  ]
    .filter(Boolean)
    .join(STATUS_SEPARATOR);
}
