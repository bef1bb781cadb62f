import { MEMBER_KIND } from '@velmora/core/permission/grantee-kinds';
import {
  stopTaskWork,
  saveTaskMessage,
  saveTaskModelChoice,
} from '@velmora/core/ai-agent/requests/task-requests';
import { saveWorkFolderAllowances } from '@velmora/core/ai-agent/environments/work-folder-requests';
import { mcpServerEndpoints } from '@velmora/core/ai-agent/settings/mcp-servers/mcp-server-requests';
import { toggleConversationStar } from '@velmora/core/conversation/requests/conversation-requests';
import { call } from '@velmora/core/http/endpoint';
import type { HttpClient } from '@velmora/core/http/http-client';
import { deleteOwnAccount } from '@velmora/core/settings/account/account-deletion';
import { checkPhoneVerifyCode, sendPhoneVerifyCode } from '@velmora/core/verification/verification-requests';
import { workflowEndpoints } from '@velmora/core/workflow/workflow-endpoints';
import { openSite } from '@velmora/test-kit/site/open-site';
import { expect, test } from 'vitest';
import { SEEDED_AI } from './features/ai-agent/seed/seeded-conversations';
import { SEEDED_CHATS as CHATS } from './features/conversation/seed/seeded-chats';
import { SEEDED_PROJECTS } from './features/people/seeded-projects';
import { PRACTICE_CODE } from './features/verification/feature';
import { SEEDED_WORKFLOWS } from './features/workflow/seed/seeded-workflows';
import type { PracticeSite } from './practice-site';

const folder = { id: 'folder', user_id: 'lin', kind: 'local', name: '書', allow_commands: 0 };
const wanted = { params: { id: SEEDED_WORKFLOWS.newsletter }, body: { is_active: true } };

/** What each request changes, and how the tables show that it was done exactly once. */
test.each<[string, (http: HttpClient) => Promise<unknown>, (tables: PracticeSite['tables']) => unknown]>([
  [
    'an allowance',
    (http) => saveWorkFolderAllowances(http, 'folder', { allowCommands: true }),
    ({ work_folders }) => work_folders.get('folder')?.allow_commands === 1,
  ],
  [
    "a workflow's switch",
    (http) => call(http, workflowEndpoints.switchActive, wanted),
    ({ workflows }) => workflows.get(SEEDED_WORKFLOWS.newsletter)?.isActive,
  ],
  [
    "a task's model",
    (http) => saveTaskModelChoice(http, SEEDED_AI.task, { thinking_level: 'low' }),
    ({ ai_conversations }) => ai_conversations.get(SEEDED_AI.task)?.thinking_level === 'low',
  ],
  [
    'a message of a task',
    (http) => saveTaskMessage(http, SEEDED_AI.task, { content: '繼續', clientId: 'mine' }),
    ({ ai_messages }) => ai_messages.where({ content: '繼續' }).length === 1,
  ],
  [
    'the stop of a task',
    (http) => stopTaskWork(http, SEEDED_AI.task),
    ({ ai_conversations }) => ai_conversations.get(SEEDED_AI.task)?.task_paused_reason === 'stopped',
  ],
  [
    'a star, which the site can only flip',
    (http) => toggleConversationStar(http, CHATS.withWu, false),
    ({ chat_conversation_participants }) =>
      chat_conversation_participants.find({ conversation_id: CHATS.withWu, participant_id: 'lin' })
        ?.is_starred === 0,
  ],
])('a request whose response was lost is done once: %s', async (_, request, isDone) => {
  const { site, http } = await openSite({
    seeds: ['aiAgent', 'conversation', 'workflow'],
    data: { work_folders: [folder] },
  });
  site.disturb({ loseResponse: true, times: 1 });
  expect(await request(http)).not.toMatchObject({ ok: false });
  expect(isDone(site.tables)).toBeTruthy();
});

test('sending and checking a phone code succeed although the response was lost', async () => {
  const { site, http } = await openSite({ as: 'new' });
  const lose = () => site.disturb({ loseResponse: true, times: 1 });
  lose();
  expect(await sendPhoneVerifyCode(http, '+886912345678')).toMatchObject({ success: true });
  lose();
  expect(await checkPhoneVerifyCode(http, PRACTICE_CODE)).toMatchObject({ success: true });
  expect(site.tables.people.get('new')).toMatchObject({
    phone: '+886912345678',
    phoneVerificationRequired: false,
  });
});

test('deleting an account succeeds although the response was lost', async () => {
  const { site, http } = await openSite({ as: 'new' });
  site.disturb({ method: 'DELETE', loseResponse: true, times: 1 });
  await deleteOwnAccount(http, site.tables.people.get('new')!.email);
  expect(site.tables.people.get('new')).toBeUndefined();
});

test('a form that was corrected after a lost response is stored as it is now, with its Grant List', async () => {
  const { site, http } = await openSite({ seeds: ['mcp-servers'] });
  const make = (name: string, colleagues: string[]) =>
    call(http, mcpServerEndpoints.create, {
      body: {
        name,
        url: 'https://tools.example',
        token: null,
        timeout: 30,
        tool_name_prefix: true,
        enabled: true,
        headers: null,
        client_key: 'form',
        place: SEEDED_PROJECTS.atrium,
        grants: colleagues.map((id) => ({ kind: MEMBER_KIND, id, words: ['view'] })),
      },
    });
  const { id } = await make('舊名', ['wu']);
  expect(await make('新名', [])).toMatchObject({ id, name: '新名' });
  expect(site.tables.mcpServers.where({ name: '舊名' })).toEqual([]);
  expect(site.tables.grantLists.all().find((list) => list.id.endsWith(id))?.grants).toEqual([]);
});
