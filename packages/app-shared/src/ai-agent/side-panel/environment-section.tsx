/*
 * Renders the Environment of a conversation: its name, state, path and place, the switches for
 * what is allowed in it, the last setup run and a running recording. Whether the Environment is in
 * the cloud decides where the state comes from, which switches appear and whether a setup run can
 * be shown. The section keeps no state, and each switch reports to the caller through `onChange`.
 */
import type { FolderAllowance } from '@velmora/core/ai-agent/approval/tool-approval';
import type { ConversationSandbox } from '@velmora/core/ai-agent/environments/conversation-sandbox';
import { CLOUD_PLACE_WORDS } from '@velmora/core/ai-agent/environments/environment-choices';
import { ENVIRONMENT_SETUP_WORDS } from '@velmora/core/ai-agent/environments/environment-setup-words';
import { ALLOWANCE_KEYS } from '@velmora/core/ai-agent/environments/folder-allowances';
import { shownSetupRun } from '@velmora/core/ai-agent/environments/setup-run';
import type { FolderAllowances, EnvironmentView } from '@velmora/core/ai-agent/environments/environment-view';
import { cloudStateWordsOf, ENVIRONMENT_WORDS } from '@velmora/core/ai-agent/environments/environment-words';
import { toVisibleText } from '@velmora/core/text/visible-text';
import { StatusText } from '@velmora/ui/form/status-text';
import { ToggleWithNote } from '@velmora/ui/form/choices/toggle-with-note';
import { Tooltip } from '@velmora/ui/tooltip/tooltip';

import { SetupRunView } from '../../environments/setup-run-view';
import { OnlineMark } from './online-mark';
import { RecordingRow, type ShownRecording } from './recording-row';
import { SidePanelSection } from './side-panel-section';

export interface EnvironmentSectionProps {
  environment: EnvironmentView;
  allowances: AllowanceControls;
  /**
   * Null while nothing is being recorded, which leaves out the row.
   */
  recording: ShownRecording | null;
  /**
   * Used only for a cloud Environment. With null there, neither a state nor the sandbox's setup
   * run is available.
   */
  sandbox: ConversationSandbox | null;
}

/**
 * Holds the present allowances next to what their switches need. `saving` and `blockedBy` apply to
 * all the switches at once, so a save of one kind also disables the others.
 */
interface AllowanceControls extends FolderAllowances {
  saving: boolean;
  blockedBy: string | null;
  onChange(kind: FolderAllowance, on: boolean): void;
}

const BLOCK_CLASS = 'mt-1 flex flex-col border-t border-line pt-3';

export function EnvironmentSection({ environment, allowances, recording, sandbox }: EnvironmentSectionProps) {
  const isCloud = environment.kind === 'cloud';
  // In the cloud each conversation has its own sandbox, whose state is shown here.
  const stateWords = isCloud ? sandbox?.words : cloudStateWordsOf(environment.cloudState);
  // Outside the cloud this is null even if a sandbox is passed, so the block with the setup script
  // does not appear.
  const setupRun = isCloud ? shownSetupRun(sandbox?.setupRun ?? null) : null;

  return (
    <SidePanelSection title={ENVIRONMENT_WORDS.title} testId="work-folder">
      <div className="flex flex-col gap-1">
        <p data-test="work-folder-name" className="wrap-anywhere">
          {toVisibleText(environment.name)}
        </p>
        {stateWords && (
          <StatusText tone="warning" size="xs" data-test="work-folder-cloud-state">
            {stateWords}
          </StatusText>
        )}
        <p data-test="work-folder-path" className="font-mono text-xs break-all text-muted select-text">
          {toVisibleText(environment.path)}
        </p>
        <PlaceLine environment={environment} />
      </div>
      <AllowanceSwitches
        kinds={isCloud ? ['writes', 'commands'] : ['writes', 'commands', 'recordings']}
        allowances={allowances}
      />
      {setupRun && (
        <div className={`${BLOCK_CLASS} gap-1`}>
          <h5>{ENVIRONMENT_SETUP_WORDS.setupScript}</h5>
          <SetupRunView shown={setupRun} />
        </div>
      )}
      {recording && <RecordingRow recording={recording} />}
    </SidePanelSection>
  );
}

/**
 * A cloud Environment gets a fixed text, since it has no computer to name. For other kinds the
 * computer can be absent: its name is then left out, but the online mark still renders and gets
 * null as its time.
 */
function PlaceLine({ environment: { kind, computer } }: { environment: EnvironmentView }) {
  if (kind === 'cloud') {
    return (
      <p data-test="work-folder-cloud" className="text-xs text-muted">
        {CLOUD_PLACE_WORDS}
      </p>
    );
  }

  return (
    <p className="flex items-center gap-2 text-xs text-muted">
      {computer && (
        <span data-test="work-folder-computer" className="truncate">
          {ENVIRONMENT_WORDS.computer}：{toVisibleText(computer.name)}
        </span>
      )}
      <OnlineMark reportedAt={computer?.reportedAt ?? null} testId="work-folder-online" />
    </p>
  );
}

function AllowanceSwitches({
  kinds,
  allowances,
}: {
  /**
   * The kinds to show, in this order. The caller leaves out `recordings` in the cloud.
   */
  kinds: FolderAllowance[];
  allowances: AllowanceControls;
}) {
  // `ALLOWANCE_KEYS` turns a kind into the key that is used three times: for the value in
  // `allowances`, for the title, and with `Note` added for the note. A new kind therefore needs an
  // entry there and both texts in `ENVIRONMENT_WORDS`. The tooltip around the block explains only
  // `blockedBy`; during a save the switches are disabled without a reason.
  return (
    <Tooltip content={allowances.blockedBy}>
      <div className={`${BLOCK_CLASS} gap-3`}>
        {kinds.map((kind) => (
          <ToggleWithNote
            key={kind}
            data-test={`work-folder-allow-${kind}`}
            title={ENVIRONMENT_WORDS[ALLOWANCE_KEYS[kind]]}
            note={ENVIRONMENT_WORDS[`${ALLOWANCE_KEYS[kind]}Note`]}
            pressed={allowances[ALLOWANCE_KEYS[kind]]}
            disabled={allowances.saving || allowances.blockedBy !== null}
            onPressedChange={(on) => allowances.onChange(kind, on)}
          />
        ))}
      </div>
    </Tooltip>
  );
}
