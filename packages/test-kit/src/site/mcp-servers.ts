export { SEEDED_MCP_SERVERS } from '../../../../practice-site/src/features/ai-agent/settings/mcp-servers/seeded-servers';
