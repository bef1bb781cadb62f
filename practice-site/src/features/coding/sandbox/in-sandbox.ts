import type { LocalFolderReason } from '@velmora/core/platform/local-folder-answer';
import type { Endpoint } from '@velmora/core/http/endpoint';
import { refusal } from '../../../kit/refusal';
import { serve, type ReplyOf, type RequestOf, type Route } from '../../../kit/serve';
import type { Site } from '../../../kit/site';
import { ownConversation } from '../../ai-agent/conversations/records';
import type { Branch, SandboxFolderRow } from '../rows';
import { wake } from './sandbox-life';

interface SandboxRequest {
  person: { id: string };
  params: { conversationId: string };
}

/** Serves a request that needs the sandbox awake. A sleeping one is woken, and the request gets a 202 meanwhile. */
export const serveInSandbox = <Declared extends Endpoint>(
  declared: Declared,
  handle: (
    folder: SandboxFolderRow,
    request: RequestOf<NoInfer<Declared>>,
    site: Site,
  ) => DataOf<NoInfer<Declared>> | Promise<DataOf<NoInfer<Declared>>>,
): Route =>
  serve(declared, async (request, site) => {
    const folder = ownSandbox(site, request as unknown as SandboxRequest);
    const { state, words } = site.tables.conversationSandboxes.get(folder.id) ?? {};
    if (state === 'running') return { data: await handle(folder, request, site) } as ReplyOf<Declared>;
    if (state === 'unavailable') throw refusal(409, words ?? '', { reason: 'environment_unavailable' });
    if (state !== 'starting') site.run(() => wake(site, folder.id));
    return Response.json({ state: 'starting' }, { status: 202 });
  });

type DataOf<Declared extends Endpoint> = Extract<ReplyOf<Declared>, { data?: unknown }>['data'];

/** Ends the request with a 409 if there is no sandbox yet: only an agent's work makes one. */
export function ownSandbox({ tables }: Site, { person, params }: SandboxRequest): SandboxFolderRow {
  const { id, work_folder_id: environmentId } = ownConversation(tables, person.id, params.conversationId);
  const folder = tables.sandboxFolders.find({ id, workFolderId: environmentId ?? '' });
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
