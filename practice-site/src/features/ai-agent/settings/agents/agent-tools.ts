/*
 * Collects the tools that an agent can be given: built-in ones, those of MCP servers and those of
 * workflows. catalogueOf covers the first two and also explains why a picked server tool is not on
 * offer. workflowToolsOf covers the third and returns picked workflow tools that have gone.
 * Servers and workflows are offered only if the agent itself has the right to view them.
 */
import { SEND_EMAIL_TOOL } from '@velmora/core/ai-agent/settings/tools/enabled-tool-cards';
import type {
  CatalogueTool,
  ToolCatalogue,
  ToolGroup,
} from '@velmora/core/ai-agent/settings/tools/tool-catalogue';
import { AGENT_KIND } from '@velmora/core/permission/grantee-kinds';
import { PRIVATE_PLACE_LABEL } from '@velmora/core/sharing/place-groups';
import { textOf } from '@velmora/core/workflow/node-form/held-values';
import type { Site } from '../../../../kit/site';
import { mcpServerRights, type McpServerRow } from '../mcp-servers/mcp-server-kind';
import { graphOf } from '../../../scheduled-work/work-graph';
import { AI_TOOL_TRIGGER } from '../../../workflow/node-types/trigger-types';
import { workflowRights } from '../../../workflow/workflow-kind';
import type { CustomAgentRow } from './agent-kind';

/**
 * `functionName` is needed only where it differs from the stored name, as for sending mail and for
 * workflows.
 */
const own = (name: string, label: string, description: string, functionName = name): CatalogueTool => ({
  source: 'builtin',
  server: null,
  name,
  label,
  description,
  function_name: functionName,
});

const OWN_GROUPS: ToolGroup[] = [
  {
    label: '文檔',
    tools: [
      own('search_pages', '搜尋文檔', '用關鍵字找出這個 Agent 可以檢視的文檔。'),
      own('write_page', '寫入文檔', '把內容寫進這個 Agent 可以編輯的文檔。'),
    ],
  },
  { label: '通訊', tools: [own(SEND_EMAIL_TOOL, '寄送電子郵件', '用選定的信箱寄出一封信。', 'send_email')] },
  {
    label: 'GitHub',
    type: 'github',
    account_kind: 'github',
    tools: [own('list_issues', '列出 Issue', '列出儲存庫裡還沒關閉的 Issue。')],
  },
];

/** No MCP server is really called. Each seems to serve these tools, unless its host starts with "down.". */
const SERVER_TOOLS = [
  {
    name: '*',
    label: '全部工具',
    description: '這個伺服器現在和以後提供的每一個工具。',
    function_name: null,
  },
  { name: 'search', label: '搜尋', description: '用關鍵字搜尋這個伺服器的資料。', function_name: 'search' },
];

export function catalogueOf(site: Site, agent: CustomAgentRow): ToolCatalogue {
  const servers = site.tables.mcpServers.all();
  // Returns the first reason that applies, or null if the server can be used. A disabled server
  // that is not granted therefore reports `not_granted`.
  const whyNot = (server: McpServerRow | undefined) => {
    if (!server) return 'missing';
    if (!serverGrants(site, server.id, agent.id)) return 'not_granted';
    if (!server.enabled) return 'disabled';
    return server.url.includes('://down.') ? 'unreachable' : null;
  };
  // The fallback label and tag serve picked tools whose server no longer exists.
  const named = (id: string, server?: McpServerRow) => ({
    server: id,
    label: server?.name ?? 'MCP 伺服器',
    tag: site.tables.projects.get(server?.projectId ?? '')?.name ?? PRIVATE_PLACE_LABEL,
  });

  // Unreachable servers are listed apart from the groups. Disabled ones and those not granted show
  // up only in `notOffered`, and only if the agent has picked one of their tools.
  return {
    groups: [
      ...OWN_GROUPS,
      ...servers
        .filter((server) => !whyNot(server))
        .map((server) => ({
          ...named(server.id, server),
          tools: SERVER_TOOLS.map((tool) => ({ ...tool, source: 'mcp', server: server.id })),
        })),
    ],
    unreachable: servers
      .filter((server) => whyNot(server) === 'unreachable')
      .map((server) => ({ ...named(server.id, server), reason: '連線逾時。' })),
    notOffered: agent.fields.tools.flatMap(({ source, server: id, name }) => {
      const server = servers.find((each) => each.id === id);
      const why = whyNot(server);
      // The test of `id` is needed because built-in and workflow tools have no server, and whyNot
      // would call them `missing`.
      return id && why ? [{ ...named(id, server), source, name, why }] : [];
    }),
  };
}

export const serverGrants = (site: Site, serverId: string, agentId: string) =>
  mcpServerRights.may(site, { kind: 'agent', id: agentId }, serverId, 'view');

/**
 * An agent stores this name, so it must stay the same for a node. Node `n2` of workflow `w1` gives
 * `w1:n2`; a Scheduled Work uses `start` as its node.
 */
export const workflowToolName = (workflowId: string, nodeId: string) => `${workflowId}:${nodeId}`;

/** A workflow offers a tool for each node of the type 「AI 工具」, to the agents that its Grant List names. */
export function workflowToolsOf(site: Site, agent: Pick<CustomAgentRow, 'id' | 'fields'>) {
  const tools = site.tables.workflows
    .where({ deletedAt: null })
    .filter(({ id }) => workflowRights.may(site, { kind: AGENT_KIND, id: agent.id }, id, 'view'))
    .flatMap(({ id, name, graph }) => {
      const offers = (nodeId: string, label: string, description: string) => ({
        ...own(workflowToolName(id, nodeId), label, description, 'run_workflow'),
        source: 'workflow',
      });
      // A Scheduled Work has no stored graph, and is one tool as a whole. A new workflow has no graph at all, and no tool.
      if (!graph) return graphOf(site, { id }) ? offers('start', name, '執行這個工作流。') : [];
      // A node without a tool name takes the name of its workflow, so two such nodes show the same
      // label but keep different names.
      return graph.nodes
        .filter(({ type }) => type === AI_TOOL_TRIGGER)
        .map(({ id: nodeId, parameters }) =>
          offers(textOf(nodeId), textOf(parameters?.toolName) || name, textOf(parameters?.toolDescription)),
        );
    });
  // Compares by stored name, so a pick lands in `not_granted` if its workflow was deleted, its
  // node was removed or the right was withdrawn.
  return {
    group: tools.length > 0 ? { label: '我的工作流', tools } : null,
    not_granted: agent.fields.tools.filter(
      ({ source, name }) => source === 'workflow' && !tools.some((tool) => tool.name === name),
    ),
  };
}
