/*
 * Keeps the state of a conversation's practice sandbox: its folder, whether it is awake, and how
 * its setup went. `readySandbox` is the way in before a step: it stores a folder if none fits,
 * then wakes the sandbox, then runs the setup, and returns at once if nothing is due. Waking and
 * setup are timed pauses around row changes, and those to the sandbox row go through
 * `noteSandbox`. Going to sleep also clears the commands and push runs, but leaves the folder's
 * files as they are.
 */
import type { Site } from '../../../kit/site';
import type { ConversationSandboxRow, EnvironmentRow } from '../../environments/rows';
import { endBackgroundRecord } from '../command-records';
import { onOwnBranch } from '../own-branch';
import type { SandboxFolderRow } from '../rows';
import { runningSubtasksOf } from '../working';

const WAKE_MS = 3000;
const SETUP_MS = 4000;

export const RUNS_NOTHING = '練習用的沙盒不會真的執行指令。';

/** Makes or wakes the sandbox for an agent's work, and runs the Setup Script if it has changed since its last run. */
export async function readySandbox(
  site: Site,
  conversationId: string,
  environment: EnvironmentRow,
): Promise<void> {
  const { tables } = site;
  const script = tables.environmentSettings.get(environment.id)?.setupScript ?? '';
  // The environment must match too. A conversation that now belongs to another one gets a new
  // folder, and is woken again even if its row says "running".
  const kept = tables.sandboxFolders.find({ id: conversationId, workFolderId: environment.id });
  const folder =
    kept ?? tables.sandboxFolders.put(onOwnBranch(freshFolder(site, conversationId, environment)));
  const isAwake = kept && tables.conversationSandboxes.get(conversationId)?.state === 'running';
  // A new folder has `ranScript` "", so a script that isn't empty runs the first time, and again
  // whenever its text differs.
  const needsSetup = script !== '' && script !== folder.ranScript;
  if (isAwake && !needsSetup) return;

  // Read once before the pauses, so that the same subtasks that get `readying_since` here have it
  // cleared at the end.
  const subtasks = runningSubtasksOf(tables, conversationId);
  for (const { id } of subtasks) tables.ai_task_subtasks.patch(id, { readying_since: site.time() });
  if (!isAwake) await wake(site, conversationId);
  if (needsSetup) await runSetup(site, conversationId, script);
  for (const { id } of subtasks) tables.ai_task_subtasks.patch(id, { readying_since: null });
}

export async function wake(site: Site, conversationId: string): Promise<void> {
  noteSandbox(site, conversationId, { state: 'starting', words: null });
  await site.pause(WAKE_MS);
  noteSandbox(site, conversationId, { state: 'running' });
}

/** Ends everything that still runs in the sandbox. */
export function putToSleep(site: Site, conversationId: string): void {
  // A setup that was still running is shown as failed, since a sleeping sandbox can't have one in
  // progress.
  const run = site.tables.conversationSandboxes.get(conversationId)?.setup_run;
  noteSandbox(site, conversationId, {
    state: 'sleeping',
    ...(run?.state === 'running' && { setup_run: { ...run, state: 'failed', label: '中斷了' } }),
  });
  for (const { id } of site.tables.sandboxCommands.where({ conversationId })) stopSandboxCommand(site, id);
  for (const { id } of site.tables.pushRuns.where({ conversationId })) site.tables.pushRuns.remove(id);
}

export function stopSandboxCommand(site: Site, commandId: string): void {
  site.tables.sandboxCommands.remove(commandId);
  endBackgroundRecord(site, { command_id: commandId }, 'stopped');
}

export function freshFolder(
  { tables }: Site,
  conversationId: string,
  environment: EnvironmentRow,
): SandboxFolderRow {
  const origin = tables.gitHubRepositories.get(
    tables.environmentSettings.get(environment.id)?.repository ?? '',
  );
  const commits = origin?.commits ?? [];
  // The conversation's id is also the folder's id, so there is one folder for each conversation.
  // Files start as the last commit has them, and with an origin its commits count as pushed: three
  // commits give `pushed: 3`. Without one, it is null.
  return {
    id: conversationId,
    workFolderId: environment.id,
    files: commits.at(-1)?.files ?? {},
    origin: origin?.id ?? null,
    current: 'main',
    branches: [{ name: 'main', commits, pushed: origin ? commits.length : null }],
    ranScript: '',
  };
}

/** Does not really run the script. It prints the lines, and takes the exit code from a line such as `exit 1`. */
async function runSetup(site: Site, conversationId: string, script: string): Promise<void> {
  const run = { started_at: site.time() };
  noteSandbox(site, conversationId, { setup_run: { ...run, state: 'running', label: '執行中' } });
  await site.pause(SETUP_MS);

  // The first line that is exactly `exit` and one to three digits decides, so "npm test\nexit 1"
  // gives 1. Without such a line the code is 0.
  const exitCode = Number(/^exit (\d{1,3})$/m.exec(script)?.[1] ?? 0);
  const lines = script.split('\n').filter((line) => line.trim() !== '');
  // Noted whatever the exit code is, so a failed script is not repeated before each step, but
  // waits until its text changes.
  site.tables.sandboxFolders.patch(conversationId, { ranScript: script });
  noteSandbox(site, conversationId, {
    setup_run: {
      ...run,
      ...(exitCode === 0 ? { state: 'done', label: '完成' } : { state: 'failed', label: '失敗' }),
      exit_code: exitCode,
      output: [...lines.map((line) => `+ ${line}`), RUNS_NOTHING].join('\n'),
      ended_at: site.time(),
    },
  });
}

/**
 * The order of the spreads matters: null is the default for a first row, the stored row overrides
 * it, and the change comes last. A change of `state` alone thus keeps the last setup run.
 */
function noteSandbox({ tables }: Site, id: string, change: Partial<ConversationSandboxRow>): void {
  tables.conversationSandboxes.put({
    id,
    setup_run: null,
    ...tables.conversationSandboxes.get(id),
    ...change,
  });
}
