/*
 * Plants three MCP servers: one in a project with rights written out by hand, and two whose rights
 * are derived from their owner and place. Each row is stored together with a list of rights under
 * the same id.
 */
import type { Seed } from '../../../../kit/feature';
import { mcpServerRights } from './mcp-server-kind';
import { SEEDED_MCP_SERVERS } from './seeded-servers';
import { SEEDED_PROJECTS } from '../../../people/seeded-projects';

const { materials, weather, stock } = SEEDED_MCP_SERVERS;
/**
 * Defaults only. Each server is spread after them, so `materials` can replace the headers and the
 * token mark.
 */
const USUAL = { enabled: true, timeout: 30, toolNamePrefix: true, headers: null, hasToken: false };

export const mcpServersSeed: Seed = {
  plant(site) {
    const { mcpServers } = site.tables;
    mcpServers.put({
      ...USUAL,
      id: materials,
      name: '建材型錄',
      url: 'https://materials.example:8443/mcp',
      headers: { 'X-Region': 'taipei' },
      hasToken: true,
      ownerId: 'lin',
      projectId: SEEDED_PROJECTS.atrium,
    });
    mcpServerRights.lists.set(site, materials, [
      { kind: 'user', id: 'chen', words: ['edit'] },
      { kind: 'user', id: 'wu', words: ['view'] },
    ]);

    for (const server of [
      {
        id: weather,
        name: '天氣預報',
        url: 'https://weather.example:8443/mcp',
        enabled: false,
        ownerId: 'lin',
        projectId: null,
      },
      {
        id: stock,
        name: '書店庫存',
        url: 'https://stock.example:8443/mcp',
        ownerId: 'wu',
        projectId: SEEDED_PROJECTS.harbour,
      },
    ]) {
      // `server` comes last, so the `enabled: false` of `weather` beats the `true` in `USUAL`,
      // while `stock` names no `enabled` and stays on.
      mcpServers.put({ ...USUAL, ...server });
      mcpServerRights.lists.set(site, server.id, mcpServerRights.lists.starting(site, server));
    }
  },
};
