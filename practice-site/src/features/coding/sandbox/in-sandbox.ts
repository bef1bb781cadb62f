import type { LocalFolderReason } from '@velmora/core/platform/local-folder-answer';
import { refusal } from '../../../kit/refusal';
import type { Site } from '../../../kit/site';
import { ownConversation } from '../../ai-agent/conversations/records';
import type { Branch, SandboxFolderRow } from '../rows';
import { wake } from './sandbox-life';

interface SandboxRequest {
  person: { id: string };
  params: { conversationId: string };
}

/** A route's handler that needs the sandbox awake. A sleeping one is woken, and the request gets a 202 meanwhile. */
export const inSandbox =
  <Request extends SandboxRequest, Value>(
    handle: (folder: SandboxFolderRow, request: Request, site: Site) => Value | Promise<Value>,
  ) =>
  async (request: Request, site: Site): Promise<{ data: Value } | Response> => {
    const folder = ownSandbox(site, request);
    const { state, words } = site.tables.conversationSandboxes.get(folder.id) ?? {};
    if (state === 'running') return { data: await handle(folder, request, site) };
    if (state === 'unavailable') throw refusal(409, words ?? '', { reason: 'environment_unavailable' });
    if (state !== 'starting') site.run(() => wake(site, folder.id));
    return Response.json({ state: 'starting' }, { status: 202 });
  };

/** Ends the request with a 409 if there is no sandbox yet: only an agent's work makes one. */
export function ownSandbox({ tables }: Site, { person, params }: SandboxRequest): SandboxFolderRow {
  const { id, work_folder_id: workFolderId } = ownConversation(tables, person.id, params.conversationId);
  const folder = tables.sandboxFolders.find({ id, workFolderId: workFolderId ?? '' });
  if (!folder) throw refusal(409, '', { reason: 'no_sandbox' });
  return folder;
}

/** The client has its own message for each reason. `message` contains git's. */
export const notDone = (
  reason: LocalFolderReason,
  more: { message?: string; size?: number; most?: number } = {},
) => refusal(422, '', { reason, ...more });

export const currentBranch = ({ branches, current }: SandboxFolderRow) =>
  branches.find(({ name }) => name === current)!;

export const committedFiles = (branch: Branch) => branch.commits.at(-1)?.files ?? {};
