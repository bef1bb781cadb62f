/*
 * Plants the first agents: one in a project with named rights and a history, two shared as
 * templates, and a private one adopted from a template, plus three credentials that the first
 * agent may view. `put` stores a row with its starting rights, and the later steps build on that
 * row, so an agent is put before it gets a history or is shared.
 */
import type { AgentFields } from '@velmora/core/ai-agent/settings/agents/custom-agent';
import type { Seed } from '../../../../kit/feature';
import type { Site } from '../../../../kit/site';
import type { Belonging } from '../../../../shared/permission/grantees';
import { credentialRights } from '../../../credentials/credential-kind';
import { agentHistory, agentRights, agentTemplates, BLANK_AGENT, writeAgent } from './agent-kind';
import { SEEDED_CUSTOM_AGENTS } from './seeded-agents';
import { SEEDED_PROJECTS } from '../../../people/seeded-projects';

const { quotes, weekly, reports, books } = SEEDED_CUSTOM_AGENTS;
const ATRIUM = { ownerId: 'lin', projectId: SEEDED_PROJECTS.atrium };

export const customAgentsSeed: Seed = {
  plant(site) {
    put(site, quotes, ATRIUM, {
      name: '估價助理',
      description: '依圖面和建材整理估價單。',
      instructions: '你負責整理估價單。',
      starter_prompts: ['示範一則完整的回覆', '示範一個任務'],
      allows_conversation: true,
      tools: [{ source: 'builtin', server: null, name: 'search_pages' }],
    });
    // `put` has already set the starting list; this second `set` gives the two people named here
    // their rights.
    agentRights.lists.set(site, quotes, [
      { kind: 'user', id: 'chen', words: ['edit'] },
      { kind: 'user', id: 'wu', words: ['view'] },
    ]);
    // `begin` comes before the write and `record` after it, so that the history opens with the
    // short instructions and the longer ones are recorded as a later change. The offsets must keep
    // that order too: 300 lies further back than 200.
    agentHistory.begin(site, quotes, site.ago(300));
    writeAgent(site, quotes, {
      instructions: '你負責整理估價單。\n先確認尺寸和數量，再列出單價；查不到的價格要明說，不要猜。',
      response_style: '用表格，金額加上千分位。',
    });
    agentHistory.record(site, quotes, { personId: 'chen' }, site.ago(200));

    put(
      site,
      reports,
      { ownerId: 'chen', projectId: null },
      {
        name: '週報整理員',
        description: '把一週的進度整理成一頁。',
        instructions: '依「完成、進行中、卡住」三段整理這一週的進度。',
      },
    );
    put(
      site,
      books,
      { ownerId: 'wu', projectId: SEEDED_PROJECTS.harbour },
      {
        name: '選書顧問',
        description: '依讀者的喜好推薦店裡的書。',
        instructions: '先問讀者最近喜歡哪一本，再推薦三本。',
        allows_conversation: true,
      },
    );
    agentTemplates.setShared(site, 'chen', reports, true);
    agentTemplates.setShared(site, 'wu', books, true);
    // `reports` has to be shared before this step adopts it. The copy takes over the template's
    // description but gets its own name and instructions, so it differs from its source from the
    // beginning.
    agentTemplates.adopt(site, 'lin', reports, ({ content }) =>
      put(
        site,
        weekly,
        { ownerId: 'lin', projectId: null },
        { ...content, name: '我的週報', instructions: '只列出卡住的事。' },
      ),
    );

    for (const credential of [
      { id: 'atrium-model-key', type: 'gemini', name: '中庭改造的金鑰' },
      { id: 'atrium-mail', type: 'mail', name: '工地信箱' },
      { id: 'atrium-github', type: 'github', name: 'atrium-bot', login: 'atrium-bot' },
    ]) {
      site.tables.credentials.put({ ...ATRIUM, ...credential, data: {} });
      // The grant goes to the agent `quotes` itself, not to a person, and allows it only to view
      // the credential.
      credentialRights.lists.set(site, credential.id, [{ kind: 'agent', id: quotes, words: ['view'] }]);
    }
  },
};

/**
 * Fills in what an agent needs from a few fields: whatever `fields` leaves out comes from
 * `BLANK_AGENT`. The rights are derived from the same belonging that is stored in the row, so the
 * two agree. The fixed time makes each planting store the same value.
 */
function put(site: Site, id: string, belonging: Belonging, fields: Partial<AgentFields>) {
  agentRights.lists.set(site, id, agentRights.lists.starting(site, belonging));
  return site.tables.customAgents.put({
    ...belonging,
    id,
    fields: { ...BLANK_AGENT, ...fields },
    updatedAt: '2026-07-01T04:00:00Z',
  });
}
