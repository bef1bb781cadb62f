/*
 * Serves the list, creation, change and deletion of MCP servers. Creation and change both send the
 * body through `checkedFields`, which throws at the first wrong field and otherwise turns the
 * request's names into the row's. Answers about a server leave through `answerOf`, which maps the
 * names back and adds what the asking person may do.
 */
import { byName } from '@velmora/core/ai-agent/settings/lists/list-rows';
import { MCP_SERVER_TIMEOUT } from '@velmora/core/ai-agent/settings/mcp-servers/mcp-server-boxes';
import {
  mcpServerEndpoints,
  type McpServer,
  type McpServerFields,
} from '@velmora/core/ai-agent/settings/mcp-servers/mcp-server-requests';
import { defineFeature } from '../../../../kit/feature';
import { invalid } from '../../../../kit/refusal';
import { serve } from '../../../../kit/serve';
import type { Site } from '../../../../kit/site';
import { placeFieldsOf, projectsOf } from '../../../../shared/permission/places';
import { mcpServerRights as rights, type McpServerRow } from './mcp-server-kind';
import { mcpServersSeed } from './seed';

declare module '../../../../kit/feature' {
  interface SiteRows {
    mcpServers: McpServerRow;
  }
}

export default defineFeature({
  routes: [
    ...rights.routes,

    serve(mcpServerEndpoints.list, ({ person }, site) => ({
      data: site.tables.mcpServers
        .all()
        .filter(({ id }) => rights.may(site, person.id, id, 'view'))
        .map((row) => answerOf(site, person.id, row))
        .sort(byName),
      projects: projectsOf(site, person.id),
      new_server_permissions: rights.newAddress,
    })),

    serve(mcpServerEndpoints.create, ({ person, body }, site) => {
      const { mcpServers } = site.tables;
      // Checked before `rights.create`, so a refused body leaves no row behind.
      const fields = checkedFields(site, person, body);
      const { id } = rights.create(site, person.id, body, (belonging) =>
        mcpServers.add({ ...belonging, ...fields }),
      );
      return answerOf(site, person.id, mcpServers.get(id)!);
    }),

    serve(mcpServerEndpoints.update, ({ person, params: { id }, body }, site) => {
      const { mcpServers } = site.tables;
      rights.require(site, person.id, id, 'edit');
      const before = mcpServers.get(id)!;
      // Supplies the stored value for whatever the body leaves out: a body with only `enabled:
      // false` is checked with the old name, address and timeout. The prefix is copied to the name
      // that requests use, and the token starts as null because the row holds none.
      const kept = { ...before, tool_name_prefix: before.toolNamePrefix, token: null };
      const fields = checkedFields(site, person, { ...kept, ...body }, before);
      // Gets the body as it was sent, not the merged fields, and runs only after the check has
      // passed.
      rights.saveFields(site, person.id, id, body);
      mcpServers.patch(id, fields);
      return answerOf(site, person.id, mcpServers.get(id)!);
    }),

    serve(mcpServerEndpoints.remove, ({ person, params: { id } }, site) => {
      rights.require(site, person.id, id, 'delete');
      site.tables.mcpServers.remove(id);
      rights.lists.remove(site, id);
      return { ok: true };
    }),
  ],
  seeds: { 'mcp-servers': mcpServersSeed },
  start: ({ services }) => services.projectThings.offer(rights.thingsOfProjects('MCP 伺服器')),
});

function checkedFields(
  site: Site,
  person: { isSuperAdmin: boolean },
  body: McpServerFields,
  before?: McpServerRow,
) {
  const { name, enabled, timeout, tool_name_prefix: toolNamePrefix, url, headers, token } = body;
  const { min, max } = MCP_SERVER_TIMEOUT;
  // Searches the whole table, so a name must be free in every place, even if the person may not
  // view the namesake. A server may keep its own name on a change; on creation `before` is
  // undefined and any namesake is refused.
  const namesake = site.tables.mcpServers.find({ name });

  if (name === '' || name.length > 100) throw invalid({ name: ['名稱要有 1 到 100 個字。'] });
  if (namesake && namesake.id !== before?.id) throw invalid({ name: ['已經有同名的 MCP 伺服器。'] });
  if (!Number.isInteger(timeout) || timeout < min || timeout > max)
    throw invalid({ timeout: [`逾時要是 ${min} 到 ${max} 的整數。`] });
  if (!url || !/^https?:\/\/\S+$/.test(url))
    throw invalid({ url: ['伺服器網址要以 http:// 或 https:// 開頭。'] });
  // Refuses switching the prefix off, not leaving it off. On creation `before?.toolNamePrefix` is
  // undefined, which is not `false`, so the rule applies. If the row already has it off, a person
  // who is not a super admin can still save other fields.
  if (!toolNamePrefix && before?.toolNamePrefix !== false && !person.isSuperAdmin)
    throw invalid({ tool_name_prefix: ['只有全域管理員可以關掉工具名稱前綴。'] });

  // A token in the body sets the mark, and an earlier mark stays. Sending null or leaving the
  // token out therefore never clears it.
  return { name, enabled, timeout, toolNamePrefix, url, headers, hasToken: !!token || !!before?.hasToken };
}

/**
 * The rights are worked out for `personId`, so one row can give different answers to different
 * people.
 */
function answerOf(site: Site, personId: string, row: McpServerRow): McpServer {
  const { id, name, enabled, timeout, url, headers } = row;
  return {
    id,
    name,
    enabled,
    timeout,
    url,
    headers,
    tool_name_prefix: row.toolNamePrefix,
    has_token: row.hasToken,
    can_edit: rights.may(site, personId, id, 'edit'),
    can_delete: rights.may(site, personId, id, 'delete'),
    permissions: rights.addressFor(site, personId, id),
    ...placeFieldsOf(site, personId, row),
  };
}
