import { inFolder } from '../ai-agent/orders/in-folder';
import { reasonWordsOf } from '../ai-agent/orders/result-of';
import type { Work } from '../ai-agent/work/work';
import { settingsOf } from '../settings/rows';
import type { SandboxFolderRow } from './rows';

const ownBranchOf = (conversationId: string) => `velmora/${conversationId.slice(0, 8)}`;

/**
 * Gives a new Coding Conversation a branch of its own on the person's computer, if they have chosen that in their
 * settings. Without the branch, it works on the current one.
 */
export async function makeOwnBranch(work: Work): Promise<void> {
  const { tables } = work.site;
  const { is_coding: isCoding, work_folder_id: environmentId } = work.conversation();
  const environment = tables.work_folders.get(environmentId ?? '');
  if (!isCoding || !environment || environment.kind === 'cloud') return;
  if (settingsOf(tables, work.personId).branchChoice !== 'new_branch') return;

  const name = ownBranchOf(work.conversationId);
  const use = { label: '建立對話分支', subject: name, environment };
  const answer = await inFolder(work, { kind: 'make_branch', arguments: { name } }, use);
  if (answer.outcome !== 'done')
    await work.say(
      `沒有建立新分支，我會留在目前的分支。${reasonWordsOf(answer.reason) ?? answer.reason ?? ''}`,
    );
}

/** In a Cloud Environment, every conversation works on a branch of its own. */
export function onOwnBranch(folder: SandboxFolderRow): SandboxFolderRow {
  const name = ownBranchOf(folder.id);
  const own = folder.branches.map((branch) => ({ ...branch, name, pushed: null }));
  return { ...folder, current: name, branches: [...folder.branches, ...own] };
}
