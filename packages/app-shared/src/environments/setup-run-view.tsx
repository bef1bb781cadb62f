/*
 * Shows the state of the last setup run, with its conversation and output where there are any.
 */
import { ENVIRONMENT_SETUP_WORDS } from '@velmora/core/ai-agent/environments/environment-setup-words';
import type { ShownSetupRun } from '@velmora/core/ai-agent/environments/setup-run';
import { OutputBox } from '@velmora/ui/status/output-box';

/**
 * Null means that there is no run to show, and nothing is drawn. An output of null leaves out its
 * box, but an empty string still draws one.
 */
export function SetupRunView({ shown }: { shown: ShownSetupRun | null }) {
  if (!shown) return null;

  return (
    <div data-test="setup-run" className="flex min-w-0 flex-col gap-1 text-xs">
      <p className="text-muted">{ENVIRONMENT_SETUP_WORDS.lastRun}</p>
      <p data-test="setup-run-status">{shown.status}</p>
      {shown.conversation !== null && <p data-test="setup-run-conversation">{shown.conversation}</p>}
      {shown.output !== null && <OutputBox data-test="setup-run-output">{shown.output}</OutputBox>}
    </div>
  );
}
